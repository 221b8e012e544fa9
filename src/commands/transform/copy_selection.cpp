/*
 * Lets pixels of one photo float over another, converted to the mode, depth and edited channels of
 * the target. The piece is taken from the source, converted and moved before a command is made
 * from it. The command itself just exchanges selection states, so a failure while the piece is
 * prepared leaves the target as it was.
 */
#include "commands/transform/copy_selection.h"

#include <utility>

#include "codes/commands/transform.h"
#include "commands/base/alternate_swap.h"
#include "commands/convert/convert_channels.h"
#include "commands/selection/selection_commands.h"
#include "commands/transform/piece.h"
#include "core/failure.h"
#include "document/image/channel_lists.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/view_menu_state.h"

namespace {

class TCopySelectionCommand : public TImageCommand {
public:
  TCopySelectionCommand(TImageView& target, FloatingImageRef floating)
      : TImageCommand(kCmdCopySelection, target), other_{std::move(floating)} {
    ChainCommand(NewDropSelectionCommand(Document()));
    ChainCommand(NewDropAlternateCommand(target));
  }

private:
  void Do() override { other_.ExchangeWith(Document()); }

  // Holds the piece until Do, and from then on what the target had selected before.
  SelectionState other_;
};

// The blend mode is judged by the channels edited in the target, not by its document alone. One
// that needs transparency also requires full colour and a target that does not keep its
// transparency.
bool CanBlendInto(const TImageView& target, BlendMode blendMode) {
  const TImageDocument& document = target.Document();
  const auto [mode, reach] = EffectiveModeOfChannels(document, target.TargetChannels());
  if (!BlendModeAllowedForMode(blendMode, mode, reach)) return false;
  return !BlendModeNeedsTransparency(blendMode) ||
         (reach == ColorReach::kFullColor && !document.ImageData()->TargetKeepsTransparency());
}

// Into the channels that are edited there.
void ConvertFloating(TFloatingImage& floating, const TImageDocument& from, const TImageView& target) {
  const TImageDocument& to = target.Document();
  const LongRect bounds = floating.Bounds();
  ChannelSet converted = ChannelSet::Allocate(target.TargetChannels(), bounds, to.Depth());
  ConvertChannelsForDocument({from, floating.channels, bounds}, {to, converted, bounds});
  // Transparency is passed on unconverted. It must be fetched before the next line replaces the
  // old channels.
  converted[kTransparencySlot] = floating.channels[kTransparencySlot];
  floating.channels = converted;
  // Blend ranges go with the channels of a mode, so they are reset where the piece ends up in
  // other channels.
  if (from.Mode() != to.Mode() || !target.TargetsComposite()) floating.blend.ranges = {};
  if (!CanBlendInto(target, floating.blend.mode)) floating.blend.mode = BlendMode::kNormal;
}

}  // namespace

bool CanCopyPixelsTo(const TImageView& source, const TImageView& target) {
  const TImageDocument& from = source.Document();
  return !target.IsLocked() && &from != &target.Document() && from.Depth() <= 8 &&
         target.Document().Depth() <= 8;
}

std::unique_ptr<TImageCommand> NewCopySelectionCommand(TImageView& source, TImageView& target,
                                                       LongPoint offset) {
  // A target that can't be edited fails here, before the work of taking and converting pixels.
  RequireEditableTarget(target);
  const FloatingImageRef floating = PieceOfSelection(source, MoveKind::kPixels).floating;
  if (!floating) RaiseFailure(kErrNothingToTransform);
  ConvertFloating(*floating, source.Document(), target);
  floating->secondMask = nullptr;
  floating->pastedBehind = false;
  floating->OffsetBy(offset);
  return std::make_unique<TCopySelectionCommand>(target, floating);
}
