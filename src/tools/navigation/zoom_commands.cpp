#include "tools/navigation/zoom_commands.h"

#include <cstdlib>

#include "codes/tools/navigation.h"
#include "document/view/image_window.h"
#include "document/view/view_menu_state.h"
#include "foundation/preferences/menu_section.h"
#include "framework/application/application_base.h"
#include "framework/controls/cluster.h"
#include "framework/controls/number_field.h"
#include "framework/dialogs/dialog.h"
#include "framework/dialogs/settings_record.h"
#include "framework/menus/menu_commands.h"
#include "platform/event_loop.h"

namespace {

// The radio buttons of the dialog.
constexpr int kEnlarge = 1;
constexpr int kReduce = 2;

TSettingsRecord& DialogSettings() {
  static TSettingsRecord settings("zmfL"_code);
  return settings;
}

// A sign typed anywhere in the dialog chooses between enlarging and reducing.
platform::Verdict TakeSign(const platform::InputEvent& event, TRadioCluster& kind) {
  const auto* key = std::get_if<platform::KeyEvent>(&event);
  if (!key || key->modifiers.control || (key->text != "+" && key->text != "=" && key->text != "-")) {
    return platform::Verdict::kPass;
  }
  kind.SetSelectedRadio(key->text == "-" ? kReduce : kEnlarge);
  return platform::Verdict::kTaken;
}

void RunZoomFactorDialog(TImageView& view) {
  const auto dialog = CreateWindowFromResource<TKVDialog>(kViewZoomFactor);
  auto& factor = dialog->RequireSubView<TFixedPoint>("fact"_code);
  auto& kind = dialog->RequireSubView<TRadioCluster>("kind"_code);
  factor.SetRange(1, kMaxMagnification);
  factor.SetRequired(true);
  factor.SetValue(std::abs(view.Magnification()));
  kind.SetSelectedRadio(view.Magnification() < 0 ? kReduce : kEnlarge);

  const platform::InputFilter signs(
      [&](const platform::InputEvent& event, const platform::InputTarget&) { return TakeSign(event, kind); });
  RunDialogWithSettings(DialogSettings(), *dialog);

  const int chosen =
      PinMagnification(kind.GetSelectedRadio() == kReduce ? -factor.GetValue() : factor.GetValue());
  if (chosen != view.Magnification()) view.SetMagnification(chosen, WindowSizing::kFitToImage);
}

void FitInWindow(TImageView& view) {
  const WindowSizing sizing = view.ImageWindow().SizingToRefit();
  view.SetMagnification(view.GetFitMagnification(sizing), sizing);
}

class TZoomMenuSection : public TMenuSection {
public:
  TZoomMenuSection() : TMenuSection(kBlankCode, 1) {}

  void SetupMenus(const ViewMenuState& state) override {
    state.view.SetupViewMenus();
    for (const CommandNumber command : {kCmdFitInWindow, kCmdActualSize, kCmdZoomFactor})
      EnableCommand(command);
  }

  bool DoCommand(CommandNumber command, const ViewMenuState& state) override {
    TImageView& view = state.view;
    const auto zoomTo = [&](int magnification) {
      view.SetMagnification(magnification, WindowSizing::kFitToImage);
    };
    const bool allTheWay = Application().AltDownAtCommand();
    switch (command) {
      case kCmdZoomIn:
        zoomTo(allTheWay ? kMaxMagnification : StepMagnification(state.magnification, 1));
        break;
      case kCmdZoomOut:
        zoomTo(allTheWay ? kMinMagnification : StepMagnification(state.magnification, -1));
        break;
      case kCmdFitInWindow: FitInWindow(view); break;
      case kCmdActualSize: zoomTo(1); break;
      case kCmdZoomFactor: RunZoomFactorDialog(view); break;
      default: return false;
    }
    return true;
  }
};

}  // namespace

TPreferenceSection& ZoomMenuSection() {
  static TZoomMenuSection section;
  return section;
}

TPreferenceSection& ZoomFactorDialogSection() {
  return DialogSettings();
}
