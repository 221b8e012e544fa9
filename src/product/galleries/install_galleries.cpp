/*
 * Ties the galleries to the menus and sets up their windows and dialogs. The commands form two
 * groups: those in the first work on the gallery panel and its selected photo, those in the second
 * on the document in front. Commands that can't go on leave by a silent failure or simply return.
 * InstallGalleries must run before any command does, since the commands reach the panels that it
 * creates.
 */
#include "product/galleries/install_galleries.h"

#include "codes/product/galleries.h"
#include "document/image/image_document.h"
#include "document/view/photo_commands.h"
#include "foundation/resources/resources.h"
#include "framework/windows/alert.h"
#include "product/galleries/design_picker.h"
#include "product/galleries/desktop_output.h"
#include "product/galleries/gallery_dialogs.h"
#include "product/galleries/photo_gallery.h"

namespace {

bool IsGalleryShown() {
  return PhotoGallery().IsPanelShown();
}

// Answers a copy of the selected entry, or shows an alert and leaves by a silent failure. Callers
// can therefore use the result without a test.
ThumbEntry RequireGalleryPhoto() {
  if (const std::optional<ThumbEntry> photo = PhotoGallery().GetSelectedEntry()) return *photo;
  AlertNotice(kAlertSelectInGallery);
  RaiseFailure(kErrSilent);
}

void ShowGalleryPhotoDetails() {
  ThumbEntry photo = RequireGalleryPhoto();
  photo.name = EditPhotoInfo(photo);
  // Adding a file that is already listed only changes its name and keeps its place, so this
  // renames the photo.
  AddToPhotoGallery(photo.file, PhotoGallery().GalleryName(), photo.name);
}

// A gallery lists files, so it would not show what has not been saved.
void AddFrontPhotoToGallery(const ViewMenuState& state) {
  TImageDocument& document = state.document;
  const TFileHandler& handler = document.GetFileHandler();
  // An opened photo has no file of its own. The one that it came from does as long as nothing has changed.
  const bool isInItsFile = !handler.Origin().empty() && document.Safety().IsWholeIn(handler.Origin());
  // The photo has neither a file of its own nor an unchanged original. Saving can list it in a
  // gallery through GalleriesForSaving, so the add dialog is not needed afterwards.
  if (!isInItsFile && !handler.HasFile()) {
    ShowPhotoGallery();  // so that the dialog proposes it
    return document.SaveDocument(SaveKind::kSave);
  }
  // There is a file, but it lacks the latest changes. Listing it now would show the old picture.
  if (!isInItsFile) {
    if (AlertWithAnswer(kAlertSaveForGallery, {document.GetTitle()}) != kAnswerYes) return;
    document.SaveDocument(SaveKind::kSave);
  }
  ShowPhotoGallery();
  // Origin is asked again here, so that it is the file as it stands after a save.
  RunAddToGalleryDialog(handler.Origin());
}

void OpenPhotoGallery() {
  ShowPhotoGallery();
  PhotoGallery().List().TakeKeys();
}

void AddGalleryCommands(CommandTable<>& commands) {
  commands.Add(kCmdOpenGallery, kAlways, OpenPhotoGallery);
  commands.Add(kCmdSamplePhotos, kAlways, ShowSamplePhotos);
  commands.Add(kCmdDecorations, kAlways, ShowDecorations);
  // The text and the action ask the same question, so the menu item does what it says.
  commands.Add(
      kCmdShowGallery,
      [] { return CommandState(true).Text(IsGalleryShown() ? kTextHideGallery : kTextShowGallery); },
      [] { IsGalleryShown() ? ClosePhotoGallery() : OpenPhotoGallery(); });
  commands.Add(kCmdPhotoDetails, IsGalleryShown, ShowGalleryPhotoDetails);
  commands.Add(kCmdRemoveFromGallery, IsGalleryShown, [] {
    // Called only for its alert and failure: DeleteSelectedPhoto needs a selection.
    RequireGalleryPhoto();
    PhotoGallery().DeleteSelectedPhoto();
  });
  commands.Add(kCmdNewGallery, kAlways, [] {
    // The panel is opened first, so that the new gallery, which the dialog selects there, can be
    // seen.
    ShowPhotoGallery();
    AskNewGalleryName();
  });
  commands.Add(
      kCmdDeleteGallery, [] { return IsGalleryShown() && PhotoGallery().NumGalleries() > 1; },
      RunDeleteGalleryDialog);
}

void AddGalleryPhotoCommands(PhotoCommands& commands) {
  commands.Add(kCmdAddToGallery, kAlways, AddFrontPhotoToGallery);
  commands.Add(kCmdAddToFavorites, kAlways, [](const ViewMenuState& state) {
    SaveIntoBrowserPhotoFolder(state.document, GetIndexedString(kTextFavoritesGallery));
  });
  commands.Add(kCmdDesktopBackground, kAlways,
               [](const ViewMenuState& state) { SetAsWallpaper(state.document); });
  commands.Add(kCmdSlideShowFolder, kAlways, [](const ViewMenuState& state) {
    // The screen saver is made only if the photo was really added to the slides.
    if (AddToSlideGallery(state.document)) MakeScreenSaver();
  });
}

}  // namespace

void InstallGalleries(Features& features) {
  // The thumbnail classes are registered before the windows that are built with them.
  RegisterThumbnailClasses();
  InstallGalleryWindows(features);
  InstallDesignPicker(features);
  InstallGalleryDialogs(features);
  AddGalleryCommands(features.Commands());
  AddGalleryPhotoCommands(PhotoCommandsOf(features));
}
