/*
 * Lifts the selected pixels of the target channels into a floating image by way of a chain of
 * smaller commands. Prepare first makes the floating image from the channels as they stand, then
 * chains the steps that clear the place, drop the selection and lay the new image on. The last of
 * these, TFloatingReplaceCommand, also serves alone to swap or remove what floats.
 */
#include "commands/selection/float_selection.h"

#include <utility>

#include "codes/commands/selection.h"
#include "commands/base/alternate_swap.h"
#include "commands/base/preconditions.h"
#include "commands/selection/clear.h"
#include "commands/selection/selection_commands.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "foundation/progress/progress.h"

namespace {

class TFloatingReplaceCommand : public TImageCommand {
public:
  TFloatingReplaceCommand(TImageDocument& document, FloatingImageRef other)
      : TImageCommand(kCmdFloatSelection, document), other_(std::move(other)) {}

private:
  void Do() override {
    // With neither an image to lay on nor one to take off, it returns before any progress begins.
    if (!other_ && !Document().Selection().HasFloatingImage()) return;
    const TProgressTask task(Number());
    Document().Selection().SwapFloating(other_, Progress::kShown);
  }

  FloatingImageRef other_;
};

FloatingImageRef LiftSelectedPixels(const TImageDocument& document, ChannelMask targets) {
  const PixelBufferRef shape = ClippedSelectionMask(document);
  if (!shape) RaiseFailure(kErrSilent);

  const TImageData& image = *document.ImageData();
  // Transparency goes along when no layer channel is left out. With layer channels 0b111 and
  // targets 0b011, 0b100 remains, so it is dropped unless the targets name it themselves.
  const bool hasAllColors = !image.HasNoLayers() && (image.LayerChannelMask() & ~targets) == 0;
  ChannelSet pixels = image.GetChannels();
  pixels.KeepMasked(targets | (hasAllColors ? ChannelMaskBit(kTransparencySlot) : 0));

  // Cloned over the bounds of the shape, so the floating image has pixels of its own and its mask
  // covers exactly the same rectangle.
  FloatingImageRef floating = MakeCounted<TFloatingImage>(pixels.CloneRect(shape->Bounds()));
  floating->shapeMask = shape;
  // Tested on the reduced set, so the flag is set only when transparency was really lifted.
  floating->blend.preserveTransparency = pixels[kTransparencySlot] && image.TargetKeepsTransparency();
  return floating;
}

// All that it does is done by its chain.
class TFloatSelectionCommand : public TImageCommand {
public:
  TFloatSelectionCommand(CommandNumber number, TImageView& view, Lifting lifting)
      : TImageCommand(number, view), targets_(view.TargetChannels()), lifting_(lifting) {}

private:
  void Prepare() override {
    const TSelection& selection = Document().Selection();
    const bool floatsAlready = selection.FloatingHasExactChannels(targets_);
    // A cut of what already floats in these very channels has nothing to move, so the chain stays
    // empty.
    if (floatsAlready && lifting_ == Lifting::kCut) return;

    // What floats lies composited in the channels, so they show now what they will when it is deposited.
    const FloatingImageRef lifted =
        floatsAlready ? selection.GetFloatingImage()->Clone() : LiftSelectedPixels(Document(), targets_);
    // The clear comes ahead of the drop, which takes the selection away. The drop also deposits
    // whatever still floats, so the replacement finds nothing floating.
    ChainCommand(NewDropAlternateCommandFor(Document(), targets_));
    if (lifting_ == Lifting::kCut) ChainCommand(NewClearCommand(Document(), targets_));
    ChainCommand(NewDropSelectionCommand(Document(), OffCanvas::kDiscard));
    ChainCommand(NewFloatingReplaceCommand(Document(), lifted));
  }

  ChannelMask targets_;
  Lifting lifting_;
};

}  // namespace

std::unique_ptr<TImageCommand> NewFloatSelectionCommand(CommandNumber number, TImageView& view,
                                                        Lifting lifting) {
  RejectSixteenBitImage(view);
  return std::make_unique<TFloatSelectionCommand>(number, view, lifting);
}

std::unique_ptr<TImageCommand> NewFloatingReplaceCommand(TImageDocument& document, FloatingImageRef other) {
  return std::make_unique<TFloatingReplaceCommand>(document, std::move(other));
}
