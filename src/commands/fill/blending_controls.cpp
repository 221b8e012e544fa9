/*
 * Fits a dialog's blending controls to the channels the view works on. What the target allows is
 * worked out once, the settings are corrected to match, and only then are the controls bound to
 * them. The check box depends on the mode chosen at the moment, so its state is computed anew at
 * each query.
 */
#include "commands/fill/blending_controls.h"

#include <algorithm>
#include <vector>

#include "document/image/channel_lists.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "framework/controls/popup.h"
#include "framework/dialogs/form.h"
#include "framework/menus/menu.h"

namespace {

// For a pop-up that shows the modes.
void GreyModes(TPopup& popup, BlendModeList modes, EffectiveMode target, TargetTransparency transparency) {
  // The pop-up's items are copied one for one, separators too, so that an item has the same number
  // in the menu that is greyed and in the pop-up.
  TMenu menu(0, {});
  for (int item = 1; item <= popup.CountItems(); ++item) {
    if (popup.IsSeparator(item)) {
      menu.AppendSeparator();
    } else {
      menu.AppendMenuItemText(popup.GetItemText(item));
    }
  }
  EnableBlendModeItems(menu, modes, target, transparency);
  popup.SetMenu(menu, 1);
}

}  // namespace

void BindBlendingControls(Form& form, const TImageView& view, BlendModeList modes, BlendSettings& settings) {
  const TImageDocument& document = view.Document();
  const EffectiveMode target = EffectiveModeOfChannels(document, view.TargetChannels());
  const bool hasTransparency =
      target.reach == ColorReach::kFullColor && document.ImageData()->TargetHasTransparency();
  // Transparency can change only if the target has some, the layer does not keep it, and no
  // floating selection holds all the target channels.
  const bool canChangeIt = hasTransparency && !document.ImageData()->TargetKeepsTransparency() &&
                           !document.Selection().FloatingHasAllChannels(view.TargetChannels());

  const BlendMode stored = BlendModeOrFirst(BlendModeFromSettings(settings), modes);
  // A mode can suit the colours and still be refused: one that works on transparency is no use
  // where that is fixed.
  const bool isAllowed = BlendModeAllowedForMode(stored, target.mode, target.reach) &&
                         (canChangeIt || !BlendModeNeedsTransparency(stored));
  settings.SetMode(isAllowed ? stored : BlendMode::kNormal);
  // The field below starts at 1, so a stored 0 would be out of its range.
  settings.opacityPercent = std::max<int16_t>(settings.opacityPercent, 1);

  GreyModes(form.Get<TPopup>("mode"_code), modes, target,
            canChangeIt ? TargetTransparency::kEditable : TargetTransparency::kFixed);
  // Separators have no key, so the keys match the choosable items in order.
  std::vector<FourCharCode> keys;
  for (const BlendMode mode : modes) {
    if (mode != BlendMode::kSeparator) keys.push_back(BlendModeKey(mode));
  }
  form.Choice("mode"_code, settings.modeKey, keys);
  form.Number("opac"_code, settings.opacityPercent, {.range = {1, 100}});

  // Copies all but the settings, because the form calls it after this function has returned. The
  // caller must keep the settings alive as long as the form.
  const auto box = [=, &settings] {
    return canChangeIt
               ? PreserveTransparencyBoxFor(BlendModeFromSettings(settings), settings.preserveTransparency)
               : PreserveTransparencyBox{.isOn = hasTransparency};
  };
  form.Check("clip"_code, {settings.preserveTransparency, [=] { return box().isOn; },
                           [&settings](bool isOn) { settings.preserveTransparency = isOn; }})
      .EnabledIf([=] { return box().isEnabled; });
}
