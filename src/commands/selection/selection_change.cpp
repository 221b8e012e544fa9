/*
 * Decides how a selection tool's shape is combined with what is there, and makes the command for
 * it. The mode comes from the forced value, if set, or else from the keys.
 * NewSelectionChangeCommand then picks one of two ways: a floating image in exactly the target
 * channels is cut by TFloatingCutCommand, and anything else goes to the ordinary shape command,
 * which deposits what floats first.
 */
#include "commands/selection/selection_change.h"

#include <utility>

#include "codes/commands/selection.h"
#include "commands/base/preconditions.h"
#include "commands/selection/float_selection.h"
#include "commands/selection/rows/mask_rows.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "foundation/progress/progress.h"
#include "framework/features/features.h"

namespace {

struct ForcedMode {
  std::optional<SelectionMode> mode;
};

// All that it does is done by its chain.
class TFloatingCutCommand : public TImageCommand {
public:
  TFloatingCutCommand(CommandNumber number, TImageView& view, SelectionChange change)
      : TImageCommand(number, view), change_(std::move(change)) {}

private:
  void Prepare() override {
    const TProgressTask task(Number());
    const PixelBufferRef shape = ClippedSelectionMask(Document());
    const bool subtracts = change_.mode == SelectionMode::kSubtract;
    // The bounds are compared before anything is rendered or chained, so taking away a shape that
    // misses leaves all as it was.
    if (!shape || (subtracts && !shape->Bounds().Overlaps(change_.source->GetSourceBounds()))) {
      RaiseFailure(kErrSilent);
    }

    // From here on this is the part that stays: the source itself when intersecting, its inverse
    // when taking away.
    const PixelBufferRef kept = RenderMaskSource(*change_.source, shape->Bounds());
    if (subtracts) kept->InvertAll();
    if (change_.cutOff == CutOffPart::kDeposit) {
      // A copy, because the subtraction works in place and the whole shape is needed again below.
      // Where the shape has 255 and 155 is kept, 100 leaves.
      const PixelBufferRef leaving = shape->Clone();
      ChangeMaskBy(*leaving, *kept, rows::SubtractMask);
      // Only the leaving part floats for now, so the drop that follows deposits just that. With
      // null instead, the floating image is off the picture before the drop and nothing of it is
      // deposited.
      ChainFloatingCutTo(leaving);
    } else {
      ChainFloatingCutTo(nullptr);
    }
    ChainCommand(NewDropSelectionCommand(Document(), OffCanvas::kDiscard));
    // Limits what stays to the old shape, since the source was rendered over the full rectangle.
    CombineSelectionMasks(shape.Get(), *kept, SelectionMode::kIntersect);
    ChainFloatingCutTo(kept);
  }

  void ChainFloatingCutTo(const PixelBufferRef& mask) {
    // Null comes out when nothing is left of the mask, and the replacement then merely takes the
    // floating image off.
    const PixelBufferRef shape = NormalizeMaskChannel(mask);
    const FloatingImageRef& floating = Document().Selection().GetFloatingImage();
    ChainCommand(NewFloatingReplaceCommand(Document(), shape ? floating->Duplicate(shape) : nullptr));
  }

  SelectionChange change_;
};

}  // namespace

SelectionMode SelectionModeFromModifiers(const TImageDocument& document, platform::Modifiers keys) {
  if (!document.Selection().HasSelection()) return SelectionMode::kNew;
  if (keys.control) return keys.shift ? SelectionMode::kIntersect : SelectionMode::kSubtract;
  return keys.shift ? SelectionMode::kAdd : SelectionMode::kNew;
}

std::optional<SelectionMode>& ForcedSelectionMode() {
  // Callers get the shared value itself, so what they set or reset counts from the next event on.
  return GetFeatures().Shared<ForcedMode>().mode;
}

SelectionMode GetSelectionModeForEvent(const platform::MouseEvent& event, const TImageView& view) {
  // Checked before the mode is worked out, so a refusal comes at the mouse-down and not after the
  // drag.
  WithFailureMessage(kTextSelecting, [&] { RejectSixteenBitImage(view); });
  return ForcedSelectionMode().value_or(SelectionModeFromModifiers(view.Document(), event.modifiers));
}

std::unique_ptr<TImageCommand> NewSelectionChangeCommand(CommandNumber number, TImageView& view,
                                                         const SelectionChange& change) {
  const bool cuts = change.mode == SelectionMode::kSubtract || change.mode == SelectionMode::kIntersect;
  // Other channels floating do not count: the shape command then deposits them and changes the
  // plain selection. It does not read cutOff.
  if (cuts && view.Document().Selection().FloatingHasExactChannels(view.TargetChannels())) {
    return std::make_unique<TFloatingCutCommand>(number, view, change);
  }
  return NewShapeSelectionCommand(number, view, change.mode, change.source);
}

void PostSelectionChange(CommandNumber number, TImageView& view, const SelectionChange& change,
                         std::unique_ptr<TImageCommand> subCommand) {
  std::unique_ptr<TImageCommand> command = NewSelectionChangeCommand(number, view, change);
  // Chained before posting, because PostEvent takes the command over.
  command->ChainCommand(std::move(subCommand));
  PostEvent(std::move(command));
}
