/*
 * Shows the options for indexed colour and answers them. The form works on the shared record
 * itself, which is how the next call finds the last choices.
 */
#include "color/modes/indexed_dialog.h"

#include "codes/color/modes.h"
#include "framework/dialogs/form.h"
#include "framework/features/features.h"

IndexedOptions AskForIndexedOptions() {
  auto& options = GetFeatures().Shared<IndexedOptions>();
  const auto isAdaptive = [&] { return options.palette == PaletteKind::kAdaptive; };

  Form form(kViewIndexedOptions);
  // Pattern dithering goes with the standard palette only, so a change to the adaptive one while
  // it is chosen falls back to diffusion.
  form.Choice("pale"_code, options.palette, {PaletteKind::kAdaptive, PaletteKind::kStandard}).OnChange([&] {
    if (isAdaptive() && options.dither == DitherKind::kPattern) options.dither = DitherKind::kDiffusion;
  });
  form.Number("cols"_code, options.colorCount, {.range = {2, 256}}).EnabledIf(isAdaptive);
  form.Choice("dith"_code, options.dither, {DitherKind::kDiffusion, DitherKind::kPattern, DitherKind::kNone});
  form.Item("patt"_code).EnabledIf([&] { return !isAdaptive(); });
  form.Run();
  return options;
}
