/*
 * Asks for the EPS options that suit an image's mode. The mode chooses one of three dialogs, whose
 * controls are tied to a copy of the proposed options, and that copy is returned after the dialog
 * has run. InstallEPSDialog makes the settings sections that AskEPSOptions looks up by the same
 * codes, so it has to come first.
 */
#include "formats/eps/eps_dialog.h"

#include "codes/formats/eps.h"
#include "framework/controls/popup.h"
#include "framework/dialogs/form.h"
#include "framework/features/features.h"

namespace {

struct EPSDialog {
  ViewNumber view;
  FourCharCode position;
};

constexpr EPSDialog kForBitmaps = {kViewEpsBitmapOptions, "eps1"_code};
constexpr EPSDialog kForInks = {kViewEpsCmykOptions, "eps2"_code};
constexpr EPSDialog kForOthers = {kViewEpsOptions, "eps3"_code};

// Separators count.
constexpr int kEightBitPreviewItem = 4;
// Items from here to the last need JPEG and are switched on or off together.
constexpr int kFirstJpegItem = 4;

}  // namespace

EPSOptions AskEPSOptions(const EPSOptions& proposed, ImageMode mode) {
  const bool isBitmap = mode == ImageMode::kBitmap;
  const EPSDialog& dialog = isBitmap ? kForBitmaps : mode == ImageMode::kCMYK ? kForInks : kForOthers;
  // The proposal may come from an image of another mode, so it is fitted to this one before the
  // controls show it.
  EPSOptions options = proposed.ForMode(mode);

  Form form(dialog.view);
  form.Choice("prev"_code, options.preview);
  form.Get<TPopup>("prev"_code).EnableItem(kEightBitPreviewItem, !isBitmap);
  form.Choice("code"_code, options.encoding);
  auto& encodings = form.Get<TPopup>("code"_code);
  for (int item = kFirstJpegItem; item <= encodings.CountItems(); ++item) {
    encodings.EnableItem(item, CanEncodeAsJpeg(mode));
  }
  // Controls are tied only where the chosen dialog is meant to have them: DCS for CMYK,
  // see-through whites for bitmaps.
  if (mode == ImageMode::kCMYK) form.Choice("dcs "_code, options.dcs);
  if (isBitmap) {
    form.Check("mask"_code, options.transparentWhites);
  } else {
    form.Check("half"_code, options.includeScreens);
    form.Check("tran"_code, options.includeTransfer);
  }
  form.Run(GetFeatures().SectionWithCode<TSettingsRecord>(dialog.position));
  return options;
}

void InstallEPSDialog(Features& features) {
  for (const EPSDialog& dialog : {kForBitmaps, kForInks, kForOthers}) {
    features.Section<TSettingsRecord>(dialog.position);
  }
}
