/*
 * Shrinks channels by a whole factor, by the mean of each block or by one sample from it, and
 * builds whole images of such channels. MakeReducedCopy sends alpha channels, layers and floating
 * pixels down to ReduceChannel, which cuts the result into pieces that ReducePiece fills in
 * parallel. Requested rectangles are in full coordinates and results in reduced ones. Blocks are
 * counted from zero for every channel, so separately reduced channels line up.
 */
#include "document/image/reduced_copy.h"

#include <vector>

#include "foundation/coordinates.h"
#include "pixels/flat_buffer.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/rows/resample_rows.h"

namespace {

// About so many pixels are read at a time: they stay in a core's cache.
constexpr LongPoint kReducedAtOnce = {64, 2048};

// The first and the last may be cut short.
std::vector<int32_t> LengthsOfBlocks(int32_t start, int32_t end, int factor) {
  // From 5 to 18 with factor 8 the cuts fall at 8 and 16, which gives lengths of 3, 8 and 2.
  std::vector<int32_t> lengths;
  for (int32_t at = start; at < end; at += lengths.back()) {
    lengths.push_back(std::min(AlignDown(at, 0, factor) + factor, end) - at);
  }
  return lengths;
}

void ReducePiece(const TPixelBuffer& channel, TPixelBuffer& reduced, const LongRect& piece,
                 Reduction reduction) {
  // Magnified, a piece at the edge may reach past the channel. Cutting it there keeps the block
  // lengths below to pixels that exist.
  const LongRect source = ZoomLongRect(piece, reduction.factor).Intersect(channel.Bounds());
  const TFlatPixelBuffer from(source, std::max(channel.Depth(), 8));
  LoadPlaneFromPixelBuffer(channel, source, from.Pixels());
  // Sampling steps on from the top left of `source`, so that corner must begin a block. Where the
  // channel starts inside a block this still works, because that block is then a piece alone and
  // gives a single sample.
  if (reduction.method == Reduction::kFirstOfBlock) {
    return StorePlaneInPixelBuffer(reduced, piece, from.Pixels().Sampled(reduction.factor));
  }
  // The vertical pass leaves one row for each row of the piece, still at full width; the
  // horizontal pass then has only those rows to shrink.
  const TFlatPixelBuffer lower(LongRect::OfSize({piece.Height(), source.Width()}));
  rows::BoxReduceVertical(from.Pixels(), lower.Pixels(), source.Width(),
                          LengthsOfBlocks(source.top, source.bottom, reduction.factor));
  const TFlatPixelBuffer to(piece);
  rows::BoxReduceHorizontal(lower.Pixels(), to.Pixels(), piece.Height(),
                            LengthsOfBlocks(source.left, source.right, reduction.factor));
  to.StoreInto(reduced);
}

LayerRef ReducedLayer(const TLayer& layer, const LongRect& rect, Reduction reduction) {
  auto reduced = MakeCounted<TLayer>();
  reduced->Attributes() = layer.Attributes();
  reduced->channels = ReduceChannels(layer.channels, rect, reduction);
  reduced->mask = ReduceChannel(layer.mask, rect, reduction);
  return reduced;
}

FloatingState ReducedFloating(const FloatingState& state, const LongRect& rect, Reduction reduction) {
  if (!state.image || !state.changed.Overlaps(rect)) return {};
  // Its channels are replaced below, and the source must keep its own.
  const FloatingImageRef image = state.image->Clone();
  image->channels = ReduceChannels(image->channels, rect, reduction);
  image->shapeMask = ReduceChannel(image->shapeMask, rect, reduction);
  image->secondMask = ReduceChannel(image->secondMask, rect, reduction);
  return {image, ReduceChannels(state.under, rect, reduction),
          ReducedRect(state.changed.Intersect(rect), reduction.factor)};
}

}  // namespace

// Rounds outward, so that blocks touched only in part count too: with factor 4, the span from 3 to
// 9 becomes 0 to 3.
LongRect ReducedRect(const LongRect& rect, int factor) {
  return LongRect::FromPoints(ZoomLongPoint(rect.TopLeft(), -factor, Rounding::kDown),
                              ZoomLongPoint(rect.BottomRight(), -factor, Rounding::kUp));
}

PixelBufferRef ReduceChannel(const PixelBufferRef& channel, const LongRect& rect, Reduction reduction) {
  if (!channel || !channel->Bounds().Overlaps(rect)) return nullptr;
  const LongRect bounds = ReducedRect(rect.Intersect(channel->Bounds()), reduction.factor);
  // Rounding up keeps the step at 1 or more even for factors above 64; with 0 the loops below
  // would never end.
  const LongPoint step = ZoomLongPoint(kReducedAtOnce, -reduction.factor, Rounding::kUp);

  // Where the channel begins within a block, that block is a piece by itself.
  const LongPoint firstWhole = ZoomLongPoint(channel->Bounds().TopLeft(), -reduction.factor, Rounding::kUp);
  std::vector<LongRect> pieces;
  // Counting the grid from the first whole block sets a cut block apart. With factor 4 and a
  // channel that starts at 5, the first whole block is 2, so block 1 ends its piece there.
  for (int32_t top = AlignDown(bounds.top, firstWhole.v, step.v); top < bounds.bottom; top += step.v) {
    for (int32_t left = AlignDown(bounds.left, firstWhole.h, step.h); left < bounds.right; left += step.h) {
      pieces.push_back(LongRect::At({top, left}, step).Intersect(bounds));
    }
  }

  PixelBufferRef reduced = NewPixelBuffer(bounds);
  // Where all pixels are equal, either method gives that same value and nothing need be read. A
  // channel of 1 bit goes the long way, which loads it into 8 bits.
  if (const auto value = channel->GetFillValue(ZoomLongRect(bounds, reduction.factor));
      value && channel->Depth() != 1) {
    reduced->Fill(*value);
  } else {
    ForEachPieceInParallel(pieces, Progress::kSilent,
                           [&](const LongRect& piece) { ReducePiece(*channel, *reduced, piece, reduction); });
  }
  return reduced;
}

// The set is taken by value, so the caller's keeps its full-size channels. Slots that miss the
// rectangle become null.
ChannelSet ReduceChannels(ChannelSet channels, const LongRect& rect, Reduction reduction) {
  for (const int slot : SlotsInMask(channels.PresenceMask())) {
    channels[slot] = ReduceChannel(channels[slot], rect, reduction);
  }
  return channels;
}

ImageDataRef MakeReducedCopy(const TImageData& image, const LongRect& rect, Reduction reduction) {
  const LongRect bounds = ReducedRect(rect.Intersect(image.Bounds()), reduction.factor);
  ChannelLayout layout = image.Layout();
  layout.depth = 8;
  if (layout.mode == ImageMode::kBitmap) layout.mode = ImageMode::kGreyscale;

  auto copy = MakeCounted<TImageData>(bounds, layout);
  copy->SetChannels(ReduceChannels(image.GetAlphaChannels(), rect, reduction));
  for (int index = 0; const auto& [layer, grouping] : image.Layers()) {
    // Blank layers are still added, so that each keeps its index and the target set below is the
    // same layer as in the source.
    const bool isNeeded = layer->visible || index == image.GetTargetLayer();
    copy->AddLayer(index++, isNeeded ? ReducedLayer(*layer, rect, reduction) : layer->CloneEmpty(bounds),
                   grouping);
  }
  copy->SetTargetLayer(image.GetTargetLayer());
  FloatingState floating = ReducedFloating(image.Floating(), rect, reduction);
  copy->ExchangeFloating(floating);
  return copy;
}
