/*
 * Provides the move tool, its two companions and the arrow keys that nudge. A mouse press ends up
 * in StartMoveTracker, with the kind of move read from the modifier keys, while an arrow key goes
 * through NudgeMove straight to PostMove. NudgeOf turns a key into an offset for both the first
 * press and those still waiting in the queue.
 */
#include "tools/move/move_tool.h"

#include <algorithm>

#include "codes/tools/move.h"
#include "commands/layers/select_layer.h"
#include "commands/transform/move_command.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/photo_commands.h"
#include "foundation/geometry/subpixel.h"
#include "tools/base/hit_tests.h"
#include "tools/base/tool_box.h"
#include "tools/base/words_hooks.h"
#include "tools/move/move_tracker.h"

namespace {

ListItem MovingHint(const ModifierState& keys, ListItem usual) {
  const TImageView* view = ActiveImageView();
  // Without an active view there is no selection to ask about, so the hint is that of a plain
  // move.
  const MoveKind kind = view ? MoveKindFor(*view, keys) : MoveKind::kPixels;
  return kind == MoveKind::kOutline ? kHintMoveOutline : kind == MoveKind::kCopy ? kHintMoveCopy : usual;
}

class TMoveTool : public TTool {
public:
  TMoveTool()
      : TTool({.id = ToolId::kMove,
               .code = "lmvr"_code,
               .name = kTextMoveTool,
               .hint = kHintMoveTool,
               .icon = kIconMoveTool,
               .cursor = kCursorMove}) {}

  TTool& GetEffectiveTool(const ModifierState& keys) override {
    TTool& tool = TTool::GetEffectiveTool(keys);
    // Steps in only if the base class left this tool in charge. Command together with option is
    // excluded because MoveKindFor reads that pair as moving the outline.
    return &tool == this && keys.command && !keys.option ? OrElseThis(ToolId::kLayerPicker) : tool;
  }

  ListItem Hint(const ModifierState& keys) const override { return MovingHint(keys, TTool::Hint(keys)); }

  void MouseDown(TImageView& view, LongPoint point, const platform::MouseEvent& event) override {
    // The words hook is asked before the depth is checked, so it can take a press at more than
    // eight bits too, where the move itself needs a selection.
    if (!view.Document().Selection().HasSelection() &&
        GetFeatures().Shared<WordsHooks>().press(view, point, event))
      return;
    if (view.Document().Depth() > 8 && !view.Document().Selection().HasSelection()) return;
    StartMoveTracker(view, event, MoveKindFor(view, ModifierState::ReadFromEvent(event.modifiers)));
  }
};

class TSelectionMover : public TTool {
public:
  TSelectionMover()
      : TTool({.id = ToolId::kSelectionMover,
               .name = kTextMoveTool,
               .hint = kHintSelectionMover,
               .cursor = kCursorMoveSelection}) {}

  ListItem Hint(const ModifierState& keys) const override { return MovingHint(keys, TTool::Hint(keys)); }

  void MouseDown(TImageView& view, LongPoint, const platform::MouseEvent& event) override {
    StartMoveTracker(view, event, MoveKindFor(view, ModifierState::ReadFromEvent(event.modifiers)));
  }
};

class TLayerPicker : public TTool {
public:
  TLayerPicker()
      : TTool({.id = ToolId::kLayerPicker,
               .name = kTextLayerPickerTool,
               .hint = kHintLayerPicker,
               .cursor = kCursorLayerPicker}) {}

  void MouseDown(TImageView& view, LongPoint point, const platform::MouseEvent&) override {
    // A press that hits no layer does nothing.
    if (const auto layer = PickLayerAt(view, point)) PostSelectLayerCommand(view, *layer, {.showOnly = true});
  }
};

// Presses of arrow keys that already wait make one move. A held key moves only a selection.
LongPoint TakeWaitingNudges(const TImageView& view) {
  using enum platform::InputKind;
  LongPoint sum;
  // Mouse presses and the wheel are peeked at too, so that one of them ends the run and later keys
  // are not pulled ahead of it. What ends the run stays in the queue.
  while (const auto event = platform::PeekInput({kKeyDown, kMouseDown, kWheel})) {
    const auto* key = std::get_if<platform::KeyEvent>(&*event);
    const auto step =
        key && !key->modifiers.alt && !key->modifiers.control ? NudgeOf(*key, view) : std::nullopt;
    if (!step) break;
    // Without a selection a repeat is taken from the queue but adds nothing. Three waiting presses
    // of the right arrow at a step of 1 give {0, 3}.
    if (key->action == platform::KeyEvent::Action::kDown || view.Document().Selection().HasSelection())
      sum += *step;
    platform::TakeInput({kKeyDown});
  }
  return sum;
}

// False means the key was not for this function; true also covers keys that are used up without a
// move. With a selection the arrows work under any tool, without one only under the move tool and
// at up to eight bits.
bool NudgeMove(const platform::KeyEvent& key, TImageView& view) {
  std::optional<LongPoint> offset = NudgeOf(key, view);
  if (!offset) return false;
  const bool hasSelection = view.Document().Selection().HasSelection();
  const bool repeats = key.action == platform::KeyEvent::Action::kRepeat;
  if (!hasSelection && (Tools().Current().Id() != ToolId::kMove || view.Document().Depth() > 8)) return false;
  if (!hasSelection && repeats) return true;

  const MoveKind kind = MoveKindFor(view, {.option = key.modifiers.alt, .command = key.modifiers.control});
  // Stands before the queue is read, so waiting keys are not taken for a target that cannot be
  // edited.
  if (kind != MoveKind::kOutline) RequireEditableTarget(view);
  if (!key.modifiers.alt && !key.modifiers.control) *offset += TakeWaitingNudges(view);
  // Opposite presses can cancel out, such as left and then right, and then no command is posted.
  if (*offset == LongPoint{}) return true;
  PostMove(view, {.offset = *offset, .kind = kind, .mayMerge = hasSelection, .scrollsIntoSight = true});
  return true;
}

}  // namespace

std::optional<LongPoint> NudgeOf(const platform::KeyEvent& key, const TImageView& view) {
  if (key.action == platform::KeyEvent::Action::kUp) return std::nullopt;
  // A magnification of -4 gives steps of 4 image pixels; any positive one gives 1.
  const int32_t small = std::max(-view.Magnification(), 1);
  // The large step has separate values for the two axes, so left and right may move by another
  // amount than up and down.
  const LongPoint step =
      key.modifiers.shift ? FromSubpixel(view.Document().Properties().largeNudge) : LongPoint{small, small};
  switch (key.key) {
    case platform::Key::kLeft: return LongPoint{0, -step.h};
    case platform::Key::kRight: return LongPoint{0, step.h};
    case platform::Key::kUp: return LongPoint{-step.v, 0};
    case platform::Key::kDown: return LongPoint{step.v, 0};
    default: return std::nullopt;
  }
}

bool IsClearingKey(const platform::KeyEvent& key) {
  // Repeats do not count, so a key that is held down clears once.
  return key.action == platform::KeyEvent::Action::kDown &&
         (key.key == platform::Key::kBackspace || key.key == platform::Key::kDelete);
}

void InstallMoveTool(Features& features) {
  AddTool<TMoveTool>(features);
  AddTool<TSelectionMover>(features);
  AddTool<TLayerPicker>(features);

  PhotoCommands& commands = PhotoCommandsOf(features);
  commands.Add(kCmdMoveTool, kAlways, [](const ViewMenuState&) { SetCurrentTool(ToolId::kMove); });
  // Offers the key to NudgeMove whichever tool is current; it decides for itself whether to act.
  commands.AddKeys(NudgeMove);
}
