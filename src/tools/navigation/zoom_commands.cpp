/*
 * Installs the menu commands that set a photo's magnification, and the one that tiles the windows.
 * A magnification above 1 enlarges by that factor, a negative one reduces by it, and 1 is actual
 * size. Steps, Actual Size and the dialog take the window sizing from the shared ZoomRules, while
 * the two ways of fitting choose their own. The buttons in the tool options dispatch the menu
 * commands instead of zooming themselves.
 */
#include "tools/navigation/zoom_commands.h"

#include <algorithm>
#include <cstdlib>

#include "codes/product/buttons.h"
#include "codes/tools/navigation.h"
#include "document/view/image_window.h"
#include "document/view/photo_commands.h"
#include "framework/application/application_base.h"
#include "framework/dialogs/form.h"
#include "framework/palettes/palette_manager.h"
#include "framework/windows/window_list.h"
#include "platform/event_loop.h"
#include "platform/frame.h"

namespace {

WindowSizing SizingForZoom() {
  return GetFeatures().Shared<ZoomRules>().keepsWindowSize ? WindowSizing::kKeep : WindowSizing::kFitToImage;
}

// An equals sign counts as a plus. With Control the key is left alone, so that it can still serve
// as a shortcut.
bool IsSign(const platform::KeyEvent& key) {
  return !key.modifiers.control && (key.text == "+" || key.text == "=" || key.text == "-");
}

// The sign and the size are edited apart: -3 is shown as the factor 3 with reducing chosen.
void RunZoomFactorDialog(TImageView& view, TSettingsRecord& position) {
  int factor = std::abs(view.Magnification());
  bool reduces = view.Magnification() < 0;
  Form form(kViewZoomFactor);
  form.Number("fact"_code, factor, {.range = {1, kMaxMagnification}});
  form.Choice("kind"_code, reduces);

  // A sign typed anywhere in the dialog chooses between enlarging and reducing.
  const platform::InputFilter signs([&](const platform::InputEvent& event, const platform::InputTarget&) {
    // A sign is taken out of the input, so it never reaches the number field, and the refresh
    // shows the new choice. Typing 12= therefore gives 12, enlarged.
    const auto* key = std::get_if<platform::KeyEvent>(&event);
    if (!key || !IsSign(*key)) return platform::Verdict::kPass;
    reduces = key->text == "-";
    form.Refresh();
    return platform::Verdict::kTaken;
  });
  form.Run(position);

  // Reducing by 1 gives -1, which is pinned to 1. An unchanged choice is skipped below, so the
  // window keeps its size too.
  const int chosen = PinMagnification(reduces ? -factor : factor);
  if (chosen != view.Magnification()) view.SetMagnification(chosen, SizingForZoom());
}

void FitInWindow(const ViewMenuState& state) {
  // The fit is computed for the same sizing that is then applied; with two different ones the
  // photo could miss the window's size.
  const WindowSizing sizing = state.view.ImageWindow().SizingToRefit();
  state.view.SetMagnification(state.view.GetFitMagnification(sizing), sizing);
}

void ZoomTo(const ViewMenuState& state, int magnification) {
  state.view.SetMagnification(magnification, SizingForZoom());
}

// The limit is both where the command is greyed and where Alt leads at once. The functions outlive
// this call, so they capture by value.
void AddZoomStep(PhotoCommands& commands, CommandNumber number, int step, int limit) {
  const auto hasRoom = [=](const ViewMenuState& state) {
    return CommandState(true).Unless(state.magnification == limit, kDoneAlready);
  };
  const auto zoom = [=](const ViewMenuState& state) {
    ZoomTo(state, Application().AltDownAtCommand() ? limit : StepMagnification(state.magnification, step));
  };
  commands.Add(number, hasRoom, zoom, CommandReach::kUnderDialogs);
}

// A small photo is not enlarged, unless it was so before.
void FitEveryPhoto() {
  for (TWindow* window : DocumentWindows()) {
    const auto* photo = dynamic_cast<TImageWindow*>(window);
    if (!photo || window->PlatformWindow().State() != platform::WindowState::kNormal) continue;
    TImageView& view = photo->ImageView();
    const int fit = view.GetFitMagnification(WindowSizing::kKeep);
    // With a fit of 4, a photo at -3 goes to 1 and one at 2 stays at 2; with a fit of -3 both go
    // to -3.
    view.SetMagnification(std::min(fit, std::max(view.Magnification(), 1)), WindowSizing::kKeep);
  }
}

void TilePhotos() {
  Application().Frame().TileDocuments(GetDocumentArea());
  platform::Post(FitEveryPhoto);  // behind the notices that tell the windows their new sizes
}

}  // namespace

void FitOnScreen() {
  Application().DispatchMenuCommand(kCmdFitInWindow);
}

void ActualPixels() {
  Application().DispatchMenuCommand(kCmdActualSize);
}

void BindZoomButtons(Form& form) {
  const auto hasPhoto = [] { return ActiveImageView() != nullptr; };
  form.Button(" max"_code, FitOnScreen).EnabledIf(hasPhoto);
  form.Button(" one"_code, ActualPixels).EnabledIf(hasPhoto);
}

void InstallZoom(Features& features) {
  // The Zoom To command keeps a reference to this record, so it must last as long as the commands.
  auto& position = features.Section<TSettingsRecord>("zmfL"_code);
  PhotoCommands& commands = PhotoCommandsOf(features);
  AddZoomStep(commands, kCmdZoomIn, 1, kMaxMagnification);
  AddZoomStep(commands, kCmdZoomOut, -1, kMinMagnification);
  commands.Alias(kButtonZoomOut, kCmdZoomOut);
  commands.Add(kCmdFitInWindow, kAlways, FitInWindow);
  commands.Add(kCmdActualSize, kAlways, [](const ViewMenuState& state) { ZoomTo(state, 1); });
  // Tiling needs a document window but no active photo, so it is not among the photo commands.
  features.Commands().Add(
      kCmdTile, [] { return !DocumentWindows().empty(); }, TilePhotos);
  commands.Add(kCmdZoomFactor, kAlways,
               [&](const ViewMenuState& state) { RunZoomFactorDialog(state.view, position); });
}
