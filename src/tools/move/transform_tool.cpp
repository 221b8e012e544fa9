/*
 * Ties the transform commands, the tool that is current while handles are shown and the hooks of
 * the layer targets to the running TTransformMode. A command restyles the mode if it already runs
 * in the same view and begins one otherwise; a layer target can also begin one through its hook. A
 * press on the box goes to a quad tracker, while a press elsewhere accepts the mode and may be
 * passed on to the tool that is current afterwards. The mode is asked for anew at each entry,
 * because accepting or beginning changes what Running() returns.
 */
#include "tools/move/transform_tool.h"

#include <algorithm>

#include "codes/graphics.h"
#include "codes/product/buttons.h"
#include "codes/tools/move.h"
#include "commands/layers/pixel_layer_target.h"
#include "commands/layers/select_layer.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/photo_commands.h"
#include "framework/application/application_base.h"
#include "graphics/drawing/pictures.h"
#include "tools/base/hit_tests.h"
#include "tools/base/tool_box.h"
#include "tools/base/words_hooks.h"
#include "tools/move/quad_tracker.h"
#include "tools/move/transform_mode.h"

namespace {

// Inside the box of a layer, a click on another one, or on words, is meant for that.
bool PointsAtOtherLayer(TTransformMode& mode, LongPoint point) {
  // With any other style, or without a layer, the whole inside of the box belongs to the mode.
  if (!mode.Layer() || mode.Style().command != kCmdReshapeFreely) return false;
  if (GetFeatures().Shared<WordsHooks>().areAt(mode.View(), point)) return true;
  // With own at 2 and picked at 1, the click goes to the other layer only while nothing has
  // changed; with picked at 3 it does so in both cases. An empty own compares as less than any
  // index, so any picked layer then counts as another one.
  const std::optional<int> picked = PickLayerAt(mode.View(), point);
  const std::optional<int> own = mode.View().Document().ImageData()->FindLayerIndex(*mode.Layer());
  // Once it has changed, the document no longer tells where the layer itself is seen.
  return picked && (mode.HasChanges() ? picked > own : picked != own);
}

// Gives an empty hit if no mode runs in this view. SetCursor and MouseDown use the running mode
// without a null check after any kind but kNothing, so such a kind must keep implying that there
// is a mode.
BoxHit HitOfRunningMode(const TImageView& view, LongPoint point) {
  TTransformMode* mode = TTransformMode::Running();
  if (!mode || &mode->View() != &view) return {};
  const BoxHit hit = mode->Box().HitTest(point);
  return hit.kind == BoxHit::kInside && PointsAtOtherLayer(*mode, point) ? BoxHit{} : hit;
}

class TTransformTool : public TTool {
public:
  TTransformTool()
      : TTool({.id = ToolId::kTransform, .name = kTextTransformTool, .hint = kHintReshapeFreely}) {}

  ListItem Hint(const ModifierState& keys) const override {
    // The tool's own hint serves only while nothing has handles.
    return TTransformMode::Running() ? TTransformMode::Running()->Style().hint : TTool::Hint(keys);
  }

  void SetCursor(TImageView& view, LongPoint point) override {
    const BoxHit hit = HitOfRunningMode(view, point);
    SetCursorById(hit.kind == BoxHit::kNothing ? kCursorArrow
                                               : CursorForHit(*TTransformMode::Running(), hit));
  }

  void MouseDown(TImageView& view, LongPoint point, const platform::MouseEvent& event) override {
    TTransformMode* mode = TTransformMode::Running();
    if (const BoxHit hit = HitOfRunningMode(view, point); hit.kind != BoxHit::kNothing) {
      return StartQuadTracker(*mode, hit, event);
    }
    // Accepting comes before the look at the current tool, which is read afresh here. If that is a
    // selection tool, the press ends with the accepting and starts no selection.
    if (mode) mode->Accept();
    if (Tools().Current().IsSelectionTool()) return;

    SetCurrentTool(ToolId::kDefault);
    // The queued commands can do anything, even close the view, so the view is watched by a weak
    // reference and touched again only if it is still there.
    const TWeakRef<TImageView> clicked = &view;
    Application().PerformQueuedCommands();
    if (clicked) Tools().Current().MouseDown(view, point, event);
  }

  void Deactivate() override {
    if (TTransformMode::Running()) TTransformMode::Running()->Finish();
  }
};

// A layer is picked first, so that the Edit menu and the arrange buttons act on it.
void BeginTransform(TImageView& view, const TransformStyle& style) {
  // The check comes before a layer is activated or a running mode gets a new style.
  RequireEditableTarget(view);
  if (TransformsLayer(view)) {
    if (TLayerTarget* target = EditTargetOf(*view.Document().ImageData()->GetTargetLayerRef()))
      target->Activate(view);
  }
  TTransformMode* mode = TTransformMode::Running();
  // A mode in the same view keeps running and only takes the new style. The pointer is not used
  // after this choice, since Begin puts another mode in its place.
  if (mode && &mode->View() == &view) {
    mode->SetStyle(style);
  } else {
    TTransformMode::Begin(view, style);
  }
  TTransformMode::Running()->BringHandlesIntoSight();
}

// Tells by the address of the layer's edit target whether the running mode is for this target. The
// hooks get null for any other target and then do nothing.
TTransformMode* ModeOfTarget(const TLayerTarget& target) {
  TTransformMode* mode = TTransformMode::Running();
  return mode && mode->Layer() && mode->Layer()->editTarget.get() == &target ? mode : nullptr;
}

// A layer without transparency, such as the background, only becomes the target.
void BeginFromTarget(TLayerTarget& target, TImageView& view) {
  // Beginning again would accept the changes under way and start over.
  if (ModeOfTarget(target)) return;
  // The old mode is accepted before the layers are read, so that the search and the index hold for
  // the document as accepting leaves it.
  if (TTransformMode::Running()) TTransformMode::Running()->Accept();
  TImageDocument& document = view.Document();
  const TLayerList& layers = document.ImageData()->Layers();
  const auto entry =
      std::ranges::find(layers, &target, [](const LayerEntry& each) { return each.layer->editTarget.get(); });
  // A target that belongs to no layer of this document gets no handles, though the mode before it
  // has been accepted by now.
  if (entry == layers.end()) return;
  // The select command is performed only when the target layer really changes. The checks below
  // look at the target layer, so they have to come after it.
  if (const int index = static_cast<int>(entry - layers.begin());
      index != document.ImageData()->GetTargetLayer()) {
    document.PerformCommand(NewSelectLayerCommand(view, index));
  }
  if (TransformsLayer(view) && CheckCanEditTarget(view)) {
    TTransformMode::Begin(view, *FindTransformStyle(kCmdReshapeFreely));
  }
}

void ConnectLayerTargets() {
  LayerTargetHooks& hooks = GetLayerTargetHooks();
  hooks.isDefaultToolCurrent = [] { return Tools().Current().Id() == ToolId::kDefault; };
  hooks.beginTracking = BeginFromTarget;
  // The press counts as inside the box wherever it is; the point is not tested again.
  hooks.trackMouse = [](TLayerTarget& target, TImageView&, LongPoint, const platform::MouseEvent& press) {
    if (TTransformMode* mode = ModeOfTarget(target)) StartQuadTracker(*mode, {BoxHit::kInside}, press);
  };
  hooks.bringHandlesIntoSight = [](TLayerTarget& target) {
    if (TTransformMode* mode = ModeOfTarget(target)) mode->BringHandlesIntoSight();
  };
  hooks.endTracking = [](TLayerTarget& target, TImageView&) {
    if (TTransformMode* mode = ModeOfTarget(target)) mode->Accept();
  };
}

}  // namespace

void InstallTransformTool(Features& features) {
  AddTool<TTransformTool>(features);
  ConnectLayerTargets();
  PhotoCommands& commands = PhotoCommandsOf(features);
  // Both functions keep a reference to the entry of the table, so the table must outlive the
  // commands. The check mark compares addresses: a copy of a style with equal values would not be
  // seen as the chosen one.
  for (const TransformStyle& style : TransformStyles()) {
    const auto when = [&style](const ViewMenuState& state) {
      const TTransformMode* mode = TTransformMode::Running();
      return CommandState(state.depth == 8).Checked(mode && &mode->Style() == &style);
    };
    commands.Add(style.command, when,
                 [&style](const ViewMenuState& state) { BeginTransform(state.view, style); });
  }
  commands.Alias(kButtonStretch, kCmdStretch);
  commands.Alias(kButtonTurnByHand, kCmdTurnByHand);
  commands.Alias(kButtonDistort, kCmdDistortByHand);
  commands.Alias(kButtonPerspective, kCmdPerspective);
}
