/*
 * Shows one gallery in a panel and keeps the popup, the list of photos, names_ and gallery_ in
 * step with the disk. SelectGallery does this for every change: adding and deleting first write
 * through UserGalleries() and then call Reload, which selects the same gallery again. Menu
 * commands, the popup and the button all end up there. The popup's item numbers count from 1 and
 * stand for places in names_, so the two are always filled together.
 */
#include "product/galleries/gallery_panel.h"

#include <algorithm>
#include <utility>

#include "codes/product/galleries.h"
#include "document/saving/file_dialogs.h"
#include "foundation/failure_report.h"
#include "foundation/files/paths.h"
#include "foundation/resources/resources.h"
#include "foundation/text/text.h"
#include "framework/controls/popup.h"
#include "framework/menus/menu.h"
#include "framework/menus/menu_commands.h"
#include "framework/windows/alert.h"
#include "product/galleries/gallery_places.h"

GalleryFolder UserGalleries() {
  // The folder is worked out at each call, so a changed setting applies from the next use on.
  return GalleryFolder(PhotoGalleryFolder());
}

void FillGalleryPopup(TPopup& popup, const std::vector<std::string>& names, const std::string& selected) {
  // The menu starts afresh, so that names from an earlier call don't pile up.
  popup.SetMenu(GetMenuRecord(kMenuGalleryNames), 0);
  for (const std::string& name : names) popup.AppendItem(MakeValidUtf8(name));
  const auto found = std::ranges::find(names, selected);
  // With no names there is no item to select. A name at index 2 is item 3.
  if (!names.empty())
    popup.SetCurrentItem(found == names.end() ? 1 : static_cast<int>(found - names.begin()) + 1);
}

namespace {

// The program made this copy for its galleries, and nobody would look for it elsewhere.
bool IsListedOnlyOnce(const std::filesystem::path& file) {
  // A photo from any other folder is the user's own file, so no gallery has to be read for it.
  if (!SameFileLocation(file.parent_path(), KeptPhotosFolder())) return false;
  const GalleryFolder galleries = UserGalleries();
  // Counts galleries, not lines: a photo that appears twice in one gallery still counts once.
  int lists = 0;
  for (const std::string& gallery : galleries.ListGalleryNames())
    lists += std::ranges::count(galleries.ListPhotos(gallery), file, &ThumbEntry::file) > 0;
  return lists == 1;
}

void ConfirmRemoval(const ThumbEntry& photo) {
  const std::string folder = MakeValidUtf8(photo.file.parent_path().native());
  // Any answer but yes leaves by a silent failure, before the caller reaches the deletion.
  if (AlertWithAnswer(kAlertRemoveOnlyListing, {photo.name, folder}) != kAnswerYes) RaiseFailure(kErrSilent);
}

}  // namespace

void TPhotoGalleryPanel::DoPostCreate() {
  TQLFileThumbPanel::DoPostCreate();
  List().SetEmptyText(GetIndexedString(kTextEmptyGallery));
  List().onDelete = [this] { DeleteSelectedPhoto(); };
}

void TPhotoGalleryPanel::PanelShownChanged() {
  InvalidateMenuState();
  // Galleries can change on the disk while the panel is hidden, so showing it reads them again. A
  // failure is reported here and doesn't reach whoever showed the panel.
  if (IsPanelShown()) ReportFailures([this] { Reload(); });
}

// The name is passed by value on purpose: Reload passes gallery_ itself, which is overwritten
// below.
void TPhotoGalleryPanel::SelectGallery(std::string gallery) {
  WithFailureMessage(kTextOpenGallery, [&] {
    const GalleryFolder galleries = UserGalleries();
    if (gallery.empty()) gallery = GetIndexedString(kTextUsualGallery);
    if (galleries.ListGalleryNames().empty()) galleries.NewGallery(GetIndexedString(kTextUsualGallery));
    names_ = galleries.ListGalleryNames();
    // A gallery that has gone is replaced by the first in the sorted list.
    if (!galleries.HasGallery(gallery) && !names_.empty()) gallery = names_.front();

    // First what can't fail, so that no list is ever taken for that of another gallery.
    FillGalleryPopup(RequireSubView<TPopup>("popp"_code), names_, gallery);
    // Going from A to B empties the list before B is read, so if reading fails, B's name stands
    // over an empty list and not over A's photos. Reading A again keeps the old entries until the
    // new ones are there.
    if (std::exchange(gallery_, gallery) != gallery) List().SetEntries({});
    InvalidateMenuState();
    List().SetEntries(galleries.ListPhotos(gallery));
  });
}

void TPhotoGalleryPanel::SelectPhoto(const std::filesystem::path& file) {
  const std::vector<ThumbEntry>& entries = List().Entries();
  const auto found = std::ranges::find(entries, file, &ThumbEntry::file);
  // A file that is listed twice is selected at its first place.
  if (found != entries.end()) List().Select(static_cast<int>(found - entries.begin()));
}

void TPhotoGalleryPanel::DeleteSelectedPhoto() {
  // Both are taken before the list is read again, and both throw if nothing is selected, so a
  // caller has to make sure of a selection.
  const int index = List().GetSelection().value();
  const ThumbEntry photo = GetSelectedEntry().value();
  WithFailureMessage(kTextChangeGallery, [&] {
    if (IsListedOnlyOnce(photo.file)) ConfirmRemoval(photo);
    UserGalleries().DeletePhoto(gallery_, photo.file);
  });
  Reload();
  // The same index now holds the next photo. After the last of 5 goes, index 4 is past the end and
  // min(4, 3) selects the new last one.
  if (const int count = static_cast<int>(List().Entries().size())) List().Select(std::min(index, count - 1));
}

void TPhotoGalleryPanel::AskForPhotosToAdd() {
  std::vector<ThumbEntry> photos;
  for (const std::filesystem::path& file : AskOpenDocuments()) photos.push_back({file, GetDisplayName(file)});
  WithFailureMessage(kTextChangeGallery, [&] { UserGalleries().AddPhotos(gallery_, photos); });
  // SelectPhoto searches the entries in the list, so they have to be read again first.
  Reload();
  SelectPhoto(photos.front().file);
}

void TPhotoGalleryPanel::DoEvent(EventNumber number, TEventTarget* source, TEvent* event) {
  if (number == kEventPopupHit) {
    SelectGallery(names_.at(RequireSubView<TPopup>("popp"_code).GetCurrentItem() - 1));
  } else if (number == kEventButtonHit && !gallery_.empty()) {
    AskForPhotosToAdd();
  } else {
    TQLFileThumbPanel::DoEvent(number, source, event);
  }
}
