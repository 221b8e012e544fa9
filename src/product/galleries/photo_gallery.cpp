/*
 * Creates the three gallery panels and offers the rest of the program ways to show them and to put
 * photos into them. InstallGalleryWindows fills the shared GalleryWindows, and every other
 * function finds its panel there, so it has to run first. Adding a photo goes to the disk before
 * it goes to the screen: ListInGallery writes the entry, then ShowInPhotoGallery opens the panel,
 * reads the gallery again and selects the photo. Saving a document reaches the galleries through
 * functions stored in GalleriesForSaving.
 */
#include "product/galleries/photo_gallery.h"

#include "codes/product/galleries.h"
#include "core/scope_guard.h"
#include "document/formats/format_list.h"
#include "document/image/image_document.h"
#include "document/saving/file_events.h"
#include "document/saving/save_dialog.h"
#include "document/thumbnails/thumbnail_library.h"
#include "foundation/resources/resources.h"
#include "framework/application/application_base.h"
#include "framework/features/features.h"
#include "framework/palettes/palette_manager.h"
#include "framework/views/view_registry.h"
#include "product/galleries/design_picker.h"
#include "product/galleries/gallery_dialogs.h"
#include "product/galleries/gallery_places.h"
#include "product/placing/place_photo.h"

namespace {

constexpr FourCharCode kPhotoGalleryPanel = "galr"_code;
constexpr LongPoint kSmallestGallery = {170, 240};

// The pointers are null until InstallGalleryWindows has run, and they don't own the panels.
struct GalleryWindows {
  TPhotoGalleryPanel* photos = nullptr;
  TQLFileThumbPanel* samples = nullptr;
  TQLFileThumbPanel* decorations = nullptr;
};

// Gives the same object that InstallGalleryWindows fills, since both ask the features for the
// shared one.
GalleryWindows& TheGalleryWindows() {
  return GetFeatures().Shared<GalleryWindows>();
}

// It shares its palette with the user's galleries, so that the three never crowd the photo out.
TQLFileThumbPanel& AddFolderGallery(Features& features, PanelDescription description,
                                    const std::filesystem::path& folder) {
  // The caller describes what differs between the folder galleries, and the settings they have in
  // common are filled in here.
  description.joins = kPhotoGalleryPanel;
  description.corner = PaletteCorner::kBottomRight;
  description.resizable = true;
  auto& panel = AddPanel<TQLFileThumbPanel>(features, description);
  panel.SetMinimumSize(kSmallestGallery);
  panel.List().SetEmptyText(GetIndexedString(kTextPicturesNotInstalled));
  panel.SetFolderForLater(folder);
  return panel;
}

void ListInGallery(const ThumbEntry& photo, const std::string& gallery) {
  // The span covers just this one photo and copies nothing. AddPhotos makes the gallery if it
  // doesn't exist.
  WithFailureMessage(kTextAddToGallery, [&] { UserGalleries().AddPhotos(gallery, {&photo, 1}); });
}

void ShowInPhotoGallery(const std::filesystem::path& file, const std::string& gallery) {
  ShowPhotoGallery();
  // The order matters: opening a hidden panel selects the usual gallery, so the wanted one comes
  // after it, and the photo can be found only once its gallery has been read.
  PhotoGallery().SelectGallery(gallery);
  PhotoGallery().SelectPhoto(file);
}

std::vector<std::string> GalleryNames() {
  std::vector<std::string> names = UserGalleries().ListGalleryNames();
  // The answer is never empty. The usual gallery is offered even before it exists and is made when
  // a photo is added to it.
  if (names.empty()) names.push_back(GetIndexedString(kTextUsualGallery));
  return names;
}

// The gallery does not open by itself over the photo that was just saved.
void AddSavedPhoto(const std::filesystem::path& photo, const GalleryEntry& entry) {
  const std::string name = entry.name.empty() ? GetDisplayName(photo) : entry.name;
  ListInGallery({photo, name}, entry.gallery);
  // A hidden panel needs no update, because it reads the galleries again when it is shown.
  if (PhotoGallery().IsPanelShown()) ShowInPhotoGallery(photo, entry.gallery);
}

}  // namespace

// May be called only after InstallGalleryWindows, as the pointer is not tested.
TPhotoGalleryPanel& PhotoGallery() {
  return *TheGalleryWindows().photos;
}

void ShowPhotoGallery() {
  // A panel that is already open keeps its gallery. Only opening it goes to the usual one, which
  // is made first if it is missing.
  if (!PhotoGallery().IsPanelShown()) {
    const std::string usual = GetIndexedString(kTextUsualGallery);
    WithFailureMessage(kTextOpenGallery, [&] { UserGalleries().NewGallery(usual); });
    PhotoGallery().SelectGallery(usual);
  }
  PhotoGallery().ShowPanel();
}

void ClosePhotoGallery() {
  PhotoGallery().HidePanel();
}

void ShowSamplePhotos() {
  TheGalleryWindows().samples->ShowPanel();
  TheGalleryWindows().samples->List().TakeKeys();
}

void ShowDecorations() {
  TheGalleryWindows().decorations->ShowPanel();
  TheGalleryWindows().decorations->List().TakeKeys();
}

void CloseAllGalleries() {
  ClosePhotoGallery();
  TheGalleryWindows().samples->HidePanel();
  TheGalleryWindows().decorations->HidePanel();
  CloseDesignPicker();
}

void AddToPhotoGallery(const std::filesystem::path& file, const std::string& gallery,
                       const std::string& name) {
  // If the entry can't be written, the failure leaves from here and the panel stays as it was.
  ListInGallery({file, name}, gallery);
  ShowInPhotoGallery(file, gallery);
}

void SaveIntoBrowserPhotoFolder(TImageDocument& document, const std::string& gallery) {
  // The copy is stored in the program's native format, whatever the document came from.
  const TFileFormat& format = *GetFileFormatAt(kNativeFormatId);
  const std::filesystem::path wanted = KeptPhotosFolder() / (FileStemOfTitle(document.GetTitle()) + "." +
                                                             format.GetExtensions().front().LowerCaseText());
  WithFailureMessage(kTextAddToGallery, [&] { MakeFolders(KeptPhotosFolder()); });
  // Counts up to the first free name: with "Beach" and "Beach2" taken, it stops at 3 and the copy
  // is called "Beach3".
  int number = 1;
  while (IsNameTaken(NumberedFile(wanted, number))) ++number;
  const std::filesystem::path file = NumberedFile(wanted, number);
  // This comes before the guard, which is then only there for a copy that was saved but could not
  // be listed.
  document.GetFileHandler().SaveTo(file, format.CloneFormat(), SaveKind::kCopy);
  // Nobody would find a copy that is in no list, and each new attempt would leave another.
  ScopeExit removeAgain([&] {
    std::error_code ignored;
    std::filesystem::remove(file, ignored);
  });
  ListInGallery({file, GetDisplayName(file)}, gallery);
  // The copy is listed from here on. It must stay even if showing it fails, or the gallery would
  // name a file that is gone.
  removeAgain.Dismiss();
  ShowInPhotoGallery(file, gallery);
}

void InstallGalleryWindows(Features& features) {
  // The view description names this class, so it has to be known before AddPanel builds the panel.
  RegisterClass<TPhotoGalleryPanel>("TPhotoGalleryPanel");
  GalleryWindows& windows = features.Shared<GalleryWindows>();
  windows.photos = &AddPanel<TPhotoGalleryPanel>(features, {.view = kViewPhotoGallery,
                                                            .title = kTextGalleryTitle,
                                                            .popoutMenu = kMenuGalleryPanel,
                                                            .section = kPhotoGalleryPanel,
                                                            .corner = PaletteCorner::kBottomRight,
                                                            .resizable = true});
  windows.samples = &AddFolderGallery(
      features, {.view = kViewSamples, .title = kTextSamplesTitle, .section = "smpl"_code}, SamplesFolder());
  windows.decorations = &AddFolderGallery(
      features, {.view = kViewDecorations, .title = kTextDecorationsTitle, .section = "deco"_code},
      DecorationsFolder());
  // Opening a decoration places it in a photo.
  windows.decorations->List().onOpen = [](const ThumbEntry& decoration) { PlacePhoto(decoration.file); };
  windows.photos->SetMinimumSize(kSmallestGallery);

  // Saving asks for gallery names and adds the saved photo through these functions, so it needs to
  // know nothing of the panels.
  features.Shared<GalleriesForSaving>() = {.names = GalleryNames,
                                           .current =
                                               [] {
                                                 // The name is empty until the panel has read the
                                                 // galleries for the first time, and the usual
                                                 // gallery is proposed until then.
                                                 const std::string& shown = PhotoGallery().GalleryName();
                                                 return shown.empty() ? GetIndexedString(kTextUsualGallery)
                                                                      : shown;
                                               },
                                           .areShown = [] { return PhotoGallery().IsPanelShown(); },
                                           .make = AskNewGalleryName,
                                           .add = AddSavedPhoto};
  features.Listen(GetFileEvents().saved, [](auto&&...) { ThumbnailLibrary().Doubt(); });
  // Other programs may have changed picture files while this one was in the background, so the
  // thumbnails are doubted then as they are after each save.
  features.Listen(Application().Hooks().programActivated, [] { ThumbnailLibrary().Doubt(); });
}
