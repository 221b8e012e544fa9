/*
 * Runs the general preferences dialog and a second one behind its "more" button. Both edit one
 * PreferencesRecord, a copy that is applied only after OK in the first. The wand's tolerance is
 * not in that record: the form is bound to the shared WandTolerance itself. The features keep the
 * two dialogs' positions in sections of their own.
 */
#include "codes/shell/preferences.h"
#include "foundation/services.h"
#include "framework/clipboard/clipboard_manager.h"
#include "framework/controls/pictures.h"
#include "framework/dialogs/form.h"
#include "framework/features/features.h"
#include "framework/palettes/palette_manager.h"
#include "framework/windows/alert.h"
#include "shell/preferences/preferences_dialogs.h"
#include "shell/preferences_record.h"

namespace {

void OfferToResetPalettes() {
  // Resets the palettes at once. This is not part of the record, so Cancel in the dialogs does not
  // take it back.
  if (ShowAlert(kAlertResetPalettes) == kFirstButton) Palettes().ResetPaletteLocations();
}

void PoseMoreDialog(PreferencesRecord& record, TSettingsRecord& position) {
  Form form(kViewMorePreferences);
  form.Check("pict"_code, record.exportClipboard);
  form.Check("beep"_code, record.beepWhenDone);
  form.Check("flat"_code, record.flatOption);
  form.Button("colw"_code, OfferToResetPalettes);
  form.Pose(&position);
}

void BindCursor(Form& form, FourCharCode cluster, FourCharCode picture, PictureNumber first,
                ToolCursor& cursor) {
  const auto show = [&cursor, first, &view = form.Get<TPicture>(picture)] {
    // The pictures must be numbered in the order of ToolCursor: a cursor with the value 2 shows
    // picture first + 2.
    view.SetPictureID(static_cast<PictureNumber>(first + static_cast<int>(cursor)));
  };
  form.Choice(cluster, cursor).OnChange(show);
  // Sets the picture for the value that the dialog opens with.
  show();
}

void RunPreferencesDialog(WandTolerance& tolerance, TSettingsRecord& position,
                          TSettingsRecord& morePosition) {
  PreferencesRecord record = GetPreferences();
  Form form(kViewGeneralPreferences);
  form.Choice("pick"_code, record.colorPicker, {kDesktopColorPicker, kOwnColorPicker});
  form.Choice("intp"_code, record.interpolation);
  form.Number("wand"_code, tolerance.levels, {.range = {0, 255}});
  form.Check("csep"_code, record.channelsInColor);
  BindCursor(form, "pcls"_code, "pant"_code, kPictureStandardBrushCursor, record.paintingToolsCursor);
  BindCursor(form, "ocls"_code, "othr"_code, kPictureStandardToolCursor, record.otherToolsCursor);
  form.Button("more"_code, [&] { PoseMoreDialog(record, morePosition); });
  form.Run(position);
  // Compared before ApplyPreferences, since afterwards the two would be equal. Cancel does not get
  // this far: it leaves the function as a failure of Run.
  const bool changesOffer = record.exportClipboard != GetPreferences().exportClipboard;
  ApplyPreferences(record);
  if (changesOffer) Clipboard().OfferAgain();
}

}  // namespace

void InstallGeneralDialog(Features& features) {
  auto& tolerance = features.Shared<WandTolerance>();
  auto& position = features.Section<TSettingsRecord>("genp"_code);
  auto& morePosition = features.Section<TSettingsRecord>("morp"_code);
  // The command runs long after this function has returned, so what it captures must live in the
  // features and not in locals.
  features.Commands().Add(kCmdGeneralPreferences, kAlways,
                          [&] { RunPreferencesDialog(tolerance, position, morePosition); });
}
