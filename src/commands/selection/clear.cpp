/*
 * Empties channels as a command that can be undone. Prepare decides whether throwing away the
 * floating image is all there is to do; if not, Do builds emptied clones and Exchange swaps them
 * with the document inside rect_. Undo and Redo are the same swap again, so from then on other_
 * holds whichever state the document doesn't show.
 */
#include "commands/selection/clear.h"

#include "codes/commands/fill.h"
#include "commands/base/alternate_swap.h"
#include "commands/selection/float_selection.h"
#include "commands/selection/selection_commands.h"
#include "compositing/compositor.h"
#include "document/image/channel_values.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "foundation/progress/progress.h"
#include "foundation/services.h"
#include "framework/windows/alert.h"

namespace {

// Clones of the channels, emptied inside `rect` as far as the mask, if there is one, selects it.
ChannelSet BuildClearedChannels(const TImageDocument& document, ChannelMask channels, const LongRect& rect,
                                const TPixelBuffer* mask) {
  // True if these channels can leave transparency behind. Its slot is then cloned too, even if it
  // isn't among `channels`, because clearing changes it.
  const bool leavesNothing = static_cast<bool>(document.ImageData()->TargetTransparencyForMask(channels));
  ChannelSet cleared = document.GetChannels();
  cleared.KeepMasked(channels | (leavesNothing ? ChannelMaskBit(kTransparencySlot) : 0));
  // Cloned before anything is written, so the document stays as it is until the exchange.
  cleared = cleared.Clone();

  const auto valueOf = [&](int slot) { return FillValueForSelection(document, channels, slot); };
  const std::vector<int> slots = SlotsInMask(cleared.PresenceMask() & ~ChannelMaskBit(kTransparencySlot));
  // Without partly selected pixels there is nothing to mix, and plain fills will do.
  if (!mask || mask->IsFilledWith(255)) {
    for (const int slot : slots) cleared[slot]->FillRect(rect, valueOf(slot));
    if (leavesNothing) cleared[kTransparencySlot]->FillRect(rect, 0);
    return cleared;
  }

  // A partial mask needs mixing: each fill value becomes a constant plane, which is composited
  // over the clones through the mask. There is none for transparency, so on a layer that can be
  // clear the blend mode has to differ.
  ChannelSet values;
  for (const int slot : slots) {
    values[slot] = NewConstantPixelBuffer(document.GetBounds(), document.Depth(), valueOf(slot));
  }
  CompositeOptions options;
  options.masks = {{mask}};
  options.progress = Progress::kShown;
  CompositeRect(values, cleared, rect,
                {leavesNothing ? BlendMode::kClear : BlendMode::kNormal, document.Mode()}, options);
  return cleared;
}

class TClearCommand : public TImageCommand {
public:
  // The second ignores both the selection and what floats over it when it decides what to empty.
  enum class Reach { kSelection, kWholeImage };

  TClearCommand(CommandNumber number, TImageDocument& document, ChannelMask channels, Reach reach)
      : TImageCommand(number, document), channels_(channels), reach_(reach) {}

private:
  void Prepare() override {
    // Only if the floating image has exactly these channels. With any other set, the channels
    // themselves are emptied.
    discardsFloating_ =
        reach_ == Reach::kSelection && Document().Selection().FloatingHasExactChannels(channels_);
    ChainCommand(NewDropAlternateCommandFor(Document(), channels_));
    if (discardsFloating_) {
      ChainCommand(NewFloatingReplaceCommand(Document(), nullptr));
      ChainCommand(NewDropSelectionCommand(Document(), OffCanvas::kDiscard));
    } else {
      ChainCommand(NewLayerCommand(Document(), OffCanvas::kDiscard));
    }
  }

  void Do() override {
    if (discardsFloating_) return;
    const TProgressTask task(Number());
    const bool isMasked = reach_ == Reach::kSelection && Document().Selection().HasSelection();
    const PixelBufferRef mask = isMasked ? ClippedSelectionMask(Document()) : nullptr;
    // There is a selection, but no mask of it within the image. Like the return above, this leaves
    // other_ without channels, so a later Undo or Redo swaps nothing.
    if (isMasked && !mask) return;
    // The mask's bounds limit both the work and the later swaps; without a mask it is the whole
    // image.
    rect_ = mask ? mask->Bounds() : Document().GetBounds();
    other_ = BuildClearedChannels(Document(), channels_, rect_, mask.Get());
    Exchange();
  }
  void Undo() override { Exchange(); }
  void Redo() override { Exchange(); }

  // Beyond the rectangle both are the same. So whole tiles can change places, which needs no room on the
  // disk.
  void Exchange() {
    const ChannelSet mine = Document().GetChannels();
    // Needed because the first of the two calls below already overwrites the document's pixels,
    // and the second has to find the old ones somewhere.
    const ChannelSet before = mine.Clone();
    // Slots that only one side has are left alone: other_ holds just the channels that were
    // cleared.
    for (const int slot : SlotsInMask(mine.PresenceMask() & other_.PresenceMask())) {
      mine[slot]->TakeTilesOf(*other_[slot], rect_);
      other_[slot]->TakeTilesOf(*before[slot], rect_);
    }
    Document().InvalidateRect(other_.PresenceMask(), rect_);
  }

  ChannelMask channels_;
  Reach reach_;
  bool discardsFloating_ = false;
  LongRect rect_;
  ChannelSet other_;
};

// Names what would be lost. Single channels come first, and always in multichannel mode, which has
// no composite to lose. The last line asks the same question as BuildClearedChannels, so the alert
// speaks of a layer just when transparency will be left.
AlertNumber QuestionBeforeErasing(const TImageView& view) {
  if (!view.TargetsComposite() || view.Document().Mode() == ImageMode::kMultichannel) {
    return view.HasSingleTarget() ? kAlertEraseChannel : kAlertEraseChannels;
  }
  const TImageData& image = *view.Document().ImageData();
  return image.TargetTransparencyForMask(view.TargetChannels()) ? kAlertEraseLayer : kAlertErasePhoto;
}

}  // namespace

std::unique_ptr<TImageCommand> NewClearCommand(TImageDocument& document, ChannelMask channels) {
  return std::make_unique<TClearCommand>(kCmdClear, document, channels, TClearCommand::Reach::kSelection);
}

void PostClearCommand(TImageView& view) {
  PostEvent(NewClearCommand(view.Document(), view.TargetChannels()));
}

void PostEraseImageCommand(TImageView& view) {
  // Any answer but the first button leaves the image as it is.
  if (ShowAlert(QuestionBeforeErasing(view)) != kFirstButton) return;
  PostEvent(std::make_unique<TClearCommand>(kCmdEraseImage, view.Document(), view.TargetChannels(),
                                            TClearCommand::Reach::kWholeImage));
}
