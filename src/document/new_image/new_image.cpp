/*
 * Creates new photos, either straight from proposed settings or after a dialog has let the user
 * change them. Both commands start from ProposeNewImage(), which weighs the remembered settings
 * against the clipboard, and end in ShowNewImage(), which builds the document and hands it to the
 * application. AskForNewImageLike() takes its settings from the caller instead. InstallNewImage()
 * registers the commands and the section that keeps the dialog's position.
 */
#include "document/new_image/new_image.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <utility>
#include <vector>

#include "codes/document/new_image.h"
#include "document/image/image_document.h"
#include "document/image/new_layers.h"
#include "document/new_image/new_image_dialog.h"
#include "document/saving/open_hooks.h"
#include "document/view/image_window.h"
#include "foundation/text/names.h"
#include "framework/application/application_base.h"
#include "framework/dialogs/settings_record.h"
#include "framework/features/features.h"
#include "framework/windows/window_list.h"
#include "shell/preferences_record.h"

namespace {

constexpr FourCharCode kDialogPosition = "newL"_code;

NewImageSettings ProposeNewImage() {
  NewImageSettings settings = GetDocumentPreferences().newImage;
  if (!IsNewImageValid(settings)) settings = {};
  // SizeEntries takes these numbers as items of its unit pop-ups, hence the shift from the plain
  // ruler unit.
  settings.widthUnit = settings.heightUnit = static_cast<int16_t>(int(GetPreferences().rulerUnit) + 1);

  // Holding Alt while choosing the command ignores the clipboard.
  if (Application().AltDownAtCommand()) return settings;
  const auto clipboard = GetFeatures().Shared<NewImageHooks>().clipboardImageSize();
  if (!clipboard) return settings;
  NewImageSettings fitting = settings;
  fitting.width = IntToFixed(clipboard->size.h);
  fitting.height = IntToFixed(clipboard->size.v);
  fitting.resolution = clipboard->resolution;
  fitting.mode = ImageMode::kRGB;
  // A clipboard image that is too large for a new photo falls back to the remembered settings as a
  // whole.
  return IsNewImageValid(fitting) ? fitting : settings;
}

// The document belongs to this function until the last step, so a failure before that destroys it
// and the application's list does not get a half-made one.
void ShowNewImage(const NewImageSettings& settings, const std::string& title) {
  WithFailureMessage(kTextNewOperation, title, [&] {
    auto document = std::make_unique<TImageDocument>();
    document->SetTitle(title);
    SetupNewDocument(*document, settings);
    document->Safety().NeedsNoFile();
    MakeViews(*document);
    document->ShowWindows();
    Application().Documents().Add(std::move(document));
  });
}

// Works on copies: a Cancel leaves by failure, so that neither the preferences change nor a
// document is made.
void AskForNewImage(TSettingsRecord& position) {
  const NewImageSettings proposed = ProposeNewImage();
  NewImageSettings settings = proposed;
  std::string title = ProposeTitleOfNewPhoto();
  RunNewImageDialog(settings, title, position);
  // What only came from the clipboard is not the user's choice.
  if (settings != proposed) GetDocumentPreferences().newImage = settings;
  ShowNewImage(settings, title.empty() ? ProposeTitleOfNewPhoto() : title);
}

}  // namespace

void SetupNewDocument(TImageDocument& document, const NewImageSettings& settings) {
  // The size and layout must be set before the channels are allocated, and these before they are
  // filled.
  document.SetFormat(SizeOfNewImage(settings), LayoutOfNewImage(settings), kErrGeneral);
  document.SetResolution(settings.resolution);
  // Any stored number other than that of centimeters counts as per inch.
  document.Properties().printSettings.resolutionUnit =
      settings.resolutionUnit == int(DensityUnit::kPerCentimeter) ? DensityUnit::kPerCentimeter
                                                                  : DensityUnit::kPerInch;
  document.AllocateChannels();
  document.FillChannels();
  if (settings.mode != ImageMode::kBitmap)
    document.ImageData()->AddLayer(0, NewLayerForDocument(document, {}));
}

std::string ProposeTitleOfNewPhoto() {
  std::vector<std::string> titles = GetFeatures().Shared<NewImageHooks>().keptTitles();
  std::ranges::copy(Application().Documents().Titles(), std::back_inserter(titles));
  return NextUniqueUntitledName(titles);
}

void AskForNewImageLike(NewImageSettings settings) {
  std::string title = ProposeTitleOfNewPhoto();
  // The same section that InstallNewImage() registers, so both ways to the dialog share one
  // position.
  RunNewImageDialog(settings, title, GetFeatures().SectionWithCode<TSettingsRecord>(kDialogPosition));
  ShowNewImage(settings, title.empty() ? ProposeTitleOfNewPhoto() : title);
}

void InstallNewImage(Features& features) {
  auto& position = features.Section<TSettingsRecord>(kDialogPosition);
  CommandTable<>& commands = features.Commands();
  // The command outlives this function. Capturing `position` is sound because it refers to the
  // section itself; a local variable captured this way would dangle.
  commands.Add(kCmdNew, HasRoomForPhoto, [&] { AskForNewImage(position); });
  commands.Add(kCmdNewWithoutDialog, HasRoomForDocumentWindow,
               [] { ShowNewImage(ProposeNewImage(), ProposeTitleOfNewPhoto()); });
}
