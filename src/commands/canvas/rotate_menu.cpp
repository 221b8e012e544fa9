/*
 * Adds the turns and flips to the photo's commands, each as a test of the menu state together with
 * an action to run. An action posts one command for the selection if there is one, and another for
 * the whole document if not. The buttons are aliases of the same entries, so they share both test
 * and action. The free angle is asked for in a dialog first, whose values are kept in the
 * features' memory.
 */
#include "commands/canvas/rotate_menu.h"

#include "codes/commands/canvas.h"
#include "codes/product/buttons.h"
#include "commands/canvas/rotate_canvas.h"
#include "commands/transform/transform_content.h"
#include "document/view/photo_commands.h"
#include "framework/dialogs/form.h"

namespace {

constexpr Angle kLargestAngle = kFullAngle - 1;

struct RotateMemory {
  Angle angle = 0;
  bool anticlockwise = false;

  void Exchange(FieldExchange& fields) {
    fields.Long(angle, -kLargestAngle, kLargestAngle);
    fields.Boolean(anticlockwise);
  }
};

// Cancel fails silently.
Angle RunRotateDialog(RotateMemory& memory, TSettingsRecord& position) {
  Form form(kViewRotate);
  form.Number("angl"_code, memory.angle,
              {.range = {-kLargestAngle, kLargestAngle}, .format = {.decimals = 2}});
  form.Choice("way "_code, memory.anticlockwise);
  form.Run(position);
  // Positive angles turn to the right. As the field takes negative numbers too, -30 with
  // anticlockwise chosen comes out as 30.
  return memory.anticlockwise ? -memory.angle : memory.angle;
}

bool CanTurnSquarely(const ViewMenuState& state) {
  return state.depth != 16;
}

// Stricter than the test for square turns: a depth of 1 passes that one but not this.
bool CanTurnFreely(const ViewMenuState& state) {
  return state.depth == 8;
}

PhotoCommands::Action FlipAlong(FlipAxes axes) {
  // Copies the axes, since the action runs after this call has returned.
  return [=](const ViewMenuState& state) {
    const bool across = axes == FlipAxes::kHorizontal;
    PostEvent(state.hasSelection
                  ? NewFlipSelectionCommand(across ? kCmdFlipHorizontal : kCmdFlipVertical, state.view,
                                            {.horizontal = across, .vertical = !across})
                  : NewFlipCommand(state.document, axes));
  };
}

void PostRotateCommand(const ViewMenuState& state, Angle angle) {
  PostEvent(state.hasSelection ? NewRotateSelectionCommand(state.view, angle)
                               : NewRotateCommand(state.document, angle));
}

PhotoCommands::Action TurnBy(Angle angle) {
  return [=](const ViewMenuState& state) { PostRotateCommand(state, angle); };
}

}  // namespace

void InstallRotate(Features& features) {
  auto& memory = features.Remember<RotateMemory>("rota"_code, 3);
  auto& position = features.Section<TSettingsRecord>("rotL"_code);

  PhotoCommands& commands = PhotoCommandsOf(features);
  commands.Add(kCmdFlipHorizontal, CanTurnSquarely, FlipAlong(FlipAxes::kHorizontal));
  commands.Add(kCmdFlipVertical, CanTurnSquarely, FlipAlong(FlipAxes::kVertical));
  commands.Add(kCmdRotate180, CanTurnSquarely, TurnBy(kStraightAngle));
  commands.Add(kCmdRotateRight, CanTurnSquarely, TurnBy(kRightAngle));
  commands.Add(kCmdRotateLeft, CanTurnSquarely, TurnBy(-kRightAngle));
  commands.Alias(kButtonMirror, kCmdFlipHorizontal);
  commands.Alias(kButtonFlipOver, kCmdFlipVertical);
  commands.Alias(kButtonTurnRight, kCmdRotateRight);
  commands.Alias(kButtonTurnLeft, kCmdRotateLeft);
  // The captured references lead into the features and not to locals, so they stay valid after
  // this function, and the dialog writes its values where they are remembered.
  commands.Add(kCmdRotateByAngle, CanTurnFreely, [&](const ViewMenuState& state) {
    const Angle angle = RunRotateDialog(memory, position);
    // Accepting 0 posts nothing, so there is no command to undo.
    if (angle != 0) PostRotateCommand(state, angle);
  });
}
