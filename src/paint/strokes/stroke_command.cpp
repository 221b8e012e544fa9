/*
 * Lets a stroke be taken back by holding a second set of the channels' pixels. Do settles which
 * channels may change and clones the pixels before painting. Canvas then gives a painter the live
 * channels, the clone and the bounds, and gathers the painted rectangle through a callback.
 * Exchange swaps the two sets, so calling it again swaps them back.
 */
#include "paint/strokes/stroke_command.h"

#include "commands/base/alternate_swap.h"
#include "commands/selection/deposit_floating.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"

TStrokeCommand::TStrokeCommand(CommandNumber number, TImageView& view, Transparency transparency)
    : TImageCommand(number, view), targets_(view.TargetChannels()), transparency_(transparency) {
  KeepTimingTotals();
}

void TStrokeCommand::Prepare() {
  ChainCommand(NewDropAlternateCommandFor(Document(), targets_));
  ChainCommand(NewLayerCommand(Document(), OffCanvas::kDiscard));
}

void TStrokeCommand::Do() {
  const TImageData& image = *Document().ImageData();
  const ChannelMask withTransparency = targets_ | ChannelMaskBit(kTransparencySlot);
  const bool changesShape =
      transparency_ == Transparency::kMayChange && image.TargetTransparencyForMask(targets_);
  edited_ = changesShape ? withTransparency : targets_;
  other_ = Document().GetChannels();
  // Where the targets take in every channel of the layer, the copy includes the transparency even
  // if it isn't edited.
  other_.KeepMasked((image.LayerChannelMask() & ~targets_) == 0 ? withTransparency : targets_);
  other_ = other_.Clone();
}

ChannelSet TStrokeCommand::Edited() const {
  ChannelSet channels = Document().GetChannels();
  channels.KeepMasked(edited_);
  return channels;
}

// Do has to run first, as it sets edited_ and other_. The command must outlive the painter, since
// `changed` points back to it.
StrokeCanvas TStrokeCommand::Canvas() {
  const PixelBufferRef& selection = Document().Selection().Mask();
  const LongRect& image = Document().GetBounds();
  return {.live = Edited(),
          .before = other_,
          .selection = selection,
          .bounds = selection ? IntersectLongRects(selection->Bounds(), image) : image,
          .mode = Document().Mode(),
          .changed = [this](const LongRect& rect) {
            painted_ = HasPainted() ? painted_.Union(rect) : rect;
            Document().InvalidateRect(edited_, rect);
          }};
}

// All tiles change places, which touches no pixel, and also puts back what a painter has left that failed.
void TStrokeCommand::Exchange() {
  ChannelSet live = Edited();
  live.ExchangePixels(other_, live.Bounds());
  Document().InvalidateRect(edited_, painted_);
}
