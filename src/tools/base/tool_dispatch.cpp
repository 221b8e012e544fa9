/*
 * Routes mouse presses, cursor updates and keys from the image views to the tools, and supplies
 * the default tool, which picks layers. The cursor and the press both ask ToolBox::ToolAt, so the
 * cursor shown belongs to the tool that a click there would reach. InstallToolBase plugs these
 * functions into the hooks and refreshes the status hint when the tool, the active view or the
 * menus change.
 */
#include <optional>

#include "codes/tools/base.h"
#include "commands/clipboard/place_image.h"
#include "commands/layers/placeholder.h"
#include "core/scope_guard.h"
#include "document/image/image_document.h"
#include "document/image/layer_target.h"
#include "document/view/image_view.h"
#include "document/view/photo_commands.h"
#include "document/view/view_hooks.h"
#include "foundation/resources/resources.h"
#include "framework/application/application_base.h"
#include "framework/dialogs/dialog.h"
#include "framework/windows/window_list.h"
#include "shell/status_line.h"
#include "tools/base/hit_tests.h"
#include "tools/base/tool_box.h"
#include "tools/base/words_hooks.h"

namespace {

// Of an empty place only the letters of its prompt show, but a click between them means it too.
std::optional<int> LayerMeantByClick(const TImageView& view, LongPoint point) {
  // The layer whose pixels are hit competes with the placeholder whose area holds the point. The
  // placeholder wins unless a layer without projectData lies above it, it is hidden, or it already
  // holds a photo. With a place at 2, a hit on such a layer at 5 gives 5, and no hit gives 2,
  // since an empty optional compares below any number.
  const TImageDocument& document = view.Document();
  const std::optional<int> seen = PickLayerAt(view, point);
  const std::optional<int> place = FindLayerByPlacement(document, view.GetZoom().ViewToImagePoint(point));
  if (!place) return seen;
  const TImageData& image = *document.ImageData();
  const bool isCovered = seen > place && !image.GetLayerRef(*seen)->projectData;
  const LayerRef layer = image.GetLayerRef(*place);
  return isCovered || !layer->visible || HoldsPhoto(*layer, document) ? seen : place;
}

// Picks the layer under the mouse, which then follows it.
class TDefaultTool final : public TTool {
public:
  TDefaultTool() : TTool({.name = kTextPointerTool, .hint = kTextPointerHint, .icon = kIconPointerTool}) {}

  // Words inside the selection keep the press with this tool, because MouseDown is where they are
  // offered it.
  TTool& GetToolForView(TImageView& view, LongPoint point, const ModifierState&) override {
    const bool moves = Tools().pointerMovesSelection() && PointInSelection(view, point) &&
                       !GetFeatures().Shared<WordsHooks>().areAt(view, point);
    return moves ? OrElseThis(ToolId::kSelectionMover) : *this;
  }

  void MouseDown(TImageView& view, LongPoint point, const platform::MouseEvent& event) override {
    // Flushing commands or tracking a target can bring in another press before this one is done;
    // the flag drops it, and ScopedValue resets it on every way out.
    if (isPicking_) return;
    const ScopedValue picking(isPicking_, true);
    if (!IsCurrent()) {
      SetCurrentTool(ToolId::kDefault);
      // Commands that wait are carried out before the layer is looked up, so that the index below
      // fits the layers as they then are.
      Application().FlushPostedCommands();
    }
    if (GetFeatures().Shared<WordsHooks>().press(view, point, event)) return;
    const std::optional<int> index = LayerMeantByClick(view, point);
    if (!index) return;
    const LayerRef layer = view.Document().ImageData()->GetLayerRef(*index);
    if (TLayerTarget* target = EditTargetOf(*layer)) target->TrackMouse(view, point, event);
  }

private:
  bool isPicking_ = false;
};

void ShowHintOf(const TTool& tool) {
  const ModifierState keys = ModifierState::ReadKeyboard();
  const ListItem own = tool.Hint(keys);
  // A tool without a hint of its own for these keys borrows that of the current tool.
  const ListItem hint = own == ListItem{} ? Tools().Current().Hint(keys) : own;
  const bool isUnderDialog = CurrentDialog() || Application().Modal().IsInnermost(ModalKind::kBusy);
  const bool mayHelp = ActiveImageView() && !isUnderDialog && hint != ListItem{};
  SetStatusHint(mayHelp ? GetIndexedString(hint) : "");
}

bool SetToolCursor(TImageView& view, LongPoint point) {
  TTool& tool = Tools().ToolAt(view, point, ModifierState::ReadKeyboard());
  tool.SetCursor(view, point);
  // Emitted after SetCursor, so that a listener finds the cursor already set.
  Tools().cursorSet.Emit(tool);
  ShowHintOf(tool);
  return true;
}

void SendPressToTool(TImageView& view, LongPoint point, const platform::MouseEvent& event) {
  if (event.button != platform::MouseButton::kLeft) return;
  // The keys come from the event, not the keyboard, so a press handled late still goes by what was
  // held when it happened.
  Tools().ToolAt(view, point, ModifierState::ReadFromEvent(event.modifiers)).MouseDown(view, point, event);
}

bool ToolClaimsClick(TWindow&, const platform::MouseEvent& event) {
  const TTool& tool = Tools().Current().GetEffectiveTool(ModifierState::ReadFromEvent(event.modifiers));
  return PosedWindow() || tool.Description().reach == ToolReach::kAnyWindow;
}

bool HandleToolKey(const platform::KeyEvent& key, TImageView&) {
  // Space counts as handled whatever the tool, so it goes no further from here.
  if (key.key == platform::Key::kSpace) return true;
  TTool& tool = Tools().Current();
  const bool isDigit = key.text.size() == 1 && key.text[0] >= '0' && key.text[0] <= '9';
  if (!isDigit || !tool.GetStrength()) return false;
  // "7" sets 70 and "0" sets 100, so a strength of 0 cannot be typed.
  tool.SetStrength(key.text == "0" ? 100 : (key.text[0] - '0') * 10);
  tool.UpdateOptionsView();
  return true;
}

void TakeUpLastTool() {
  for (const TTool* tool : Tools().All()) {
    // The first match in the order of ToolId wins; without one the current tool stays.
    if (tool->WasCurrentInLastRun()) return SetCurrentTool(tool->Id());
  }
}

}  // namespace

void InstallToolBase(Features& features) {
  features.Section<TPreferenceSection>("tool"_code, int16_t{44});
  AddTool<TDefaultTool>(features);
  // Put off until the start, because the other tools are added only after this function.
  features.AtStart(TakeUpLastTool);

  GetImageViewHooks() = {SetToolCursor, SendPressToTool};
  ApplicationHooks& hooks = Application().Hooks();
  hooks.toolClaimsClick = ToolClaimsClick;
  features.Listen(hooks.defaultToolRequested, [] { SetCurrentTool(ToolId::kDefault); });
  PhotoCommandsOf(features).AddKeys(HandleToolKey);

  const auto showHint = [] { ShowHintOf(Tools().Current()); };
  features.Listen(Tools().toolChosen, showHint);
  features.Listen(Tools().toolChanged, [=](TTool&) { showHint(); });
  features.Listen(GetImageViewSignals().activeViewChanged, showHint);
  features.Listen(hooks.menusSetUp, showHint);  // also when a dialog comes or goes
}
