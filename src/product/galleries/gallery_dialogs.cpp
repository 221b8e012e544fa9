/*
 * Asks the user about galleries and their photos in four dialogs: making a gallery, adding a
 * photo, deleting galleries and renaming a photo. Each dialog binds local variables to the fields
 * of a form, checks them when the user accepts, and reads them once the form has closed. Changes
 * to the galleries go to the disk through UserGalleries(), and the gallery panel is brought up to
 * date after them. InstallGalleryDialogs has to run first, because the forms look up the list
 * class and the settings sections that it registers.
 */
#include "product/galleries/gallery_dialogs.h"

#include <algorithm>
#include <utility>

#include "codes/product/galleries.h"
#include "document/thumbnails/file_thumbnail.h"
#include "foundation/files/paths.h"
#include "foundation/resources/resources.h"
#include "foundation/text/names.h"
#include "foundation/text/text.h"
#include "framework/controls/edit_text.h"
#include "framework/controls/list_view.h"
#include "framework/controls/popup.h"
#include "framework/dialogs/form.h"
#include "framework/features/features.h"
#include "framework/files/file_dialog.h"
#include "framework/views/view_registry.h"
#include "framework/windows/alert.h"
#include "product/galleries/photo_gallery.h"

namespace {

constexpr FourCharCode kNameField = "text"_code;
constexpr FourCharCode kGalleryList = "lstg"_code;

// PoseAtPlace looks up a settings section by each of these codes, so a new one must also join the
// loop in InstallGalleryDialogs.
constexpr FourCharCode kAddToGalleryPlace = "patg"_code;
constexpr FourCharCode kNewGalleryPlace = "pagd"_code;
constexpr FourCharCode kDeleteGalleryPlace = "pdga"_code;

// Draws its items straight from names_: item n shows names_[n - 1]. The number of items and the
// vector therefore have to change together, which is what Reload does.
class TGalleryNameList : public TTextListView {
public:
  using TTextListView::TTextListView;

  // The exact names, not the repaired text that is drawn, so that they can be compared and used to
  // find the gallery's file.
  const std::vector<std::string>& Names() const { return names_; }

  void Reload() {
    // The old items go before the names they are drawn from. If reading the names then fails, the
    // list stays empty.
    DeleteItems(1, CountItems());
    names_ = UserGalleries().ListGalleryNames();
    AppendItems(static_cast<int>(names_.size()));
  }

protected:
  // A name comes from a file name, which may hold any bytes. Only the drawn text is repaired.
  std::string GetItemText(int item) const override { return MakeValidUtf8(names_[item - 1]); }

private:
  std::vector<std::string> names_;
};

// Hands the form the settings record of this place and answers the item that closed the form.
FourCharCode PoseAtPlace(Form& form, FourCharCode place) {
  return form.Pose(&GetFeatures().SectionWithCode<TSettingsRecord>(place));
}

// The answer is false in every case, so that a check can return it directly. The text is selected
// so that typing replaces it.
bool RefuseName(Form& form, AlertNumber reason, const std::string& name) {
  AlertNotice(reason, {name});
  form.Get<TEditText>(kNameField).SelectAll();
  return false;
}

// The empty name is tested first, as it has its own alert. The length counts characters, not
// bytes, and a name of exactly kLongestMadeName passes.
bool AcceptName(Form& form, const std::string& name, AlertNumber whenTooLong) {
  if (name.empty()) return RefuseName(form, kAlertNameEmpty, name);
  return CountCharacters(name) <= kLongestMadeName || RefuseName(form, whenTooLong, name);
}

// Gives the best text it can: a note if the file is missing, only the file size if the picture's
// dimensions are unknown, or width, height and file size.
std::string DescribePhotoSize(const FileThumbnail& photo) {
  if (!photo.version) return GetIndexedString(kTextMissingFile);
  const std::string bytes = FileSizeText(photo.version->size);
  if (photo.imageSize == LongPoint{}) return bytes;
  return ExpandParamText(GetIndexedString(kTextGalleryPhotoSize),
                         {std::to_string(photo.imageSize.h), std::to_string(photo.imageSize.v), bytes});
}

}  // namespace

std::optional<std::string> AskNewGalleryName() {
  std::string typed;
  Form form(kViewNewGallery);
  auto& list = form.Get<TGalleryNameList>(kGalleryList);
  list.Reload();
  form.Text(kNameField, typed);
  // The list already shows the existing galleries, so a duplicate can be pointed out there. Names
  // are compared exactly: "beach" is accepted beside "Beach".
  form.AcceptIf([&] {
    const std::string name = TrimSpaces(typed);
    if (!AcceptName(form, name, kAlertGalleryNameTooLong)) return false;
    const auto same = std::ranges::find(list.Names(), name);
    if (same == list.Names().end()) return true;
    // Items count from 1, so a match at index 2 selects item 3.
    list.SelectItem(static_cast<int>(same - list.Names().begin()) + 1);
    return RefuseName(form, kAlertGalleryExists, name);
  });
  if (PoseAtPlace(form, kNewGalleryPlace) == kCancelItem) return std::nullopt;

  // The check trimmed only its own copy, so the text has to be trimmed again to give the name that
  // was checked.
  const std::string name = TrimSpaces(typed);
  WithFailureMessage(kTextMakeGallery, [&] { UserGalleries().NewGallery(name); });
  // This must follow NewGallery, because SelectGallery falls back to another gallery if the name
  // is not on the disk.
  PhotoGallery().SelectGallery(name);
  return name;
}

void RunAddToGalleryDialog(const std::filesystem::path& file) {
  // The proposal is cut to the length that AcceptName allows, so that a long file name doesn't
  // have to be shortened by hand.
  std::string typed = FirstCharacters(GetDisplayName(file), kLongestMadeName);
  std::vector<std::string> galleries;
  Form form(kViewAddToGallery);
  auto& popup = form.Get<TPopup>("popp"_code);
  // Refills the vector and the popup together, since the chosen item number is later used as an
  // index into the vector.
  const auto offerGalleries = [&](const std::string& selected) {
    galleries = UserGalleries().ListGalleryNames();
    FillGalleryPopup(popup, galleries, selected);
  };
  offerGalleries(GetIndexedString(kTextUsualGallery));
  form.Text(kNameField, typed);
  form.Button("newg"_code, [&] {
    if (const std::optional<std::string> made = AskNewGalleryName()) offerGalleries(*made);
  });
  form.AcceptIf([&] { return AcceptName(form, TrimSpaces(typed), kAlertPhotoNameTooLong); });
  // The silent failure also stops the caller, so nothing after this dialog runs.
  if (PoseAtPlace(form, kAddToGalleryPlace) == kCancelItem) RaiseFailure(kErrSilent);

  // Without any gallery the popup offers no name, and the usual gallery is made when the photo is
  // added. Otherwise item 3 stands for galleries[2].
  const std::string gallery =
      galleries.empty() ? GetIndexedString(kTextUsualGallery) : galleries.at(popup.GetCurrentItem() - 1);
  AddToPhotoGallery(file, gallery, TrimSpaces(typed));
}

void RunDeleteGalleryDialog() {
  Form form(kViewDeleteGallery);
  auto& list = form.Get<TGalleryNameList>(kGalleryList);
  list.Reload();
  // A refresh on each change of the selection lets the delete button test again whether it may be
  // used.
  form.Item(kGalleryList).On(kEventListSelection, [&] { form.Refresh(); });
  const auto deleteSelected = [&] {
    const std::string name = list.Names().at(list.FirstSelectedItem() - 1);
    WithFailureMessage(kTextDeleteGallery, [&] { UserGalleries().DeleteGallery(name); });
    // Both views of the galleries are read again: the list in this dialog and the panel behind it.
    list.Reload();
    PhotoGallery().Reload();
  };
  form.Button("delg"_code, deleteSelected).EnabledIf([&] {
    // One gallery has to remain. DeleteGallery refuses the last one as well.
    return list.HasSelection() && list.CountItems() > 1;
  });
  // The answer doesn't matter: each deletion was done when its button was pressed, and closing the
  // dialog undoes nothing.
  PoseAtPlace(form, kDeleteGalleryPlace);
}

std::string EditPhotoInfo(const ThumbEntry& photo) {
  // The file is examined once, before the dialog opens, and the label then repeats the finished
  // text.
  const std::string size = DescribePhotoSize(MakeFileThumbnailPicture(photo.file, 1));
  std::string typed = photo.name;
  Form form(kViewPhotoDetails);
  form.Text(kNameField, typed);
  form.Label("size"_code, [&] { return size; });
  form.Label("file"_code, [&] { return ReduceToFileName(photo.file); });
  form.Label("fold"_code, [&] { return MakeValidUtf8(photo.file.parent_path().native()); });
  form.AcceptIf(
      [&] { return typed == photo.name || AcceptName(form, TrimSpaces(typed), kAlertPhotoNameTooLong); });
  form.Run();
  return TrimSpaces(typed);
}

void InstallGalleryDialogs(Features& features) {
  // Lets a view description ask for the list by this name.
  RegisterClass<TGalleryNameList>("TGalleryNameList");
  for (const FourCharCode place : {kAddToGalleryPlace, kNewGalleryPlace, kDeleteGalleryPlace})
    features.Section<TSettingsRecord>(place);
}
