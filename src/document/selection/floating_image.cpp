/*
 * Lays a floating image on a set of channels and works out what it covers. CompositeInto cuts the
 * work into tiles, and for each area the shape, the second mask, the opacity and the blend ranges
 * are multiplied into one mask, through which the channels are then composited.
 * ExtendLayerWithFloatingImage uses the same path for the parts beyond the canvas, and relies on
 * the canvas itself having been composited before. Clones share masks, so a mask is replaced when
 * it moves and is not written to.
 */
#include "document/selection/floating_image.h"

#include <array>

#include "compositing/compositor.h"
#include "document/image/image_data.h"
#include "pixels/masks/mask_arithmetic.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/tile_iterator.h"

namespace {

// Up to 192 at half coverage, then down to 150.
constexpr MapTable kMaskCurve = [] {
  MapTable curve{};
  for (int value = 0; value < 256; ++value) {
    const int beyond = value - 128;
    // The 64 is half the divisor and rounds to the nearest. So 64 gives 12352 / 128 = 96, 127
    // gives 191 and 128 gives 192, where the two halves meet; 255 gives 192 - 42 = 150.
    curve[value] = uint8_t(beyond < 0 ? (192 * value + 64) / 128 : 192 - 42 * beyond * beyond / (127 * 127));
  }
  return curve;
}();

void CompositeFloatingArea(const TFloatingImage& floating, const ChannelSet& destination, ImageMode mode,
                           const LongRect& area) {
  const FloatBlendInfo& blend = floating.blend;
  TAreaMask mask(area);
  if (!mask.MultiplyByChannel(floating.shapeMask.Get())) return;
  // The curve bends the shape alone, so it comes before the second mask and the opacity. After
  // them, a lower opacity could make the image denser.
  if (blend.maskCurve) {
    const Plane coverage = mask.Materialize();
    rows::MapRows(coverage, coverage, area.Size(), kMaskCurve);
  }
  if (!mask.MultiplyByChannel(floating.secondMask.Get()) || !mask.MultiplyByValue(blend.opacity)) return;
  // Dissolve needs the coverage with both masks and the opacity in it, so it follows them.
  if (blend.mode == BlendMode::kDissolve) mask.Dissolve(blend.dissolveOffset);
  if (!MultiplyByRanges(mask, blend.ranges, floating.channels, destination, mode)) return;
  CompositeChannels(floating.channels, destination, {blend.mode, mode}, mask);
}

// Above, below, left and right; some may be empty.
std::array<LongRect, 4> PartsOutside(const LongRect& rect, const LongRect& hole) {
  // The upper and lower parts take the full width, the side parts only the hole's rows, so no
  // corner is composited twice. Where the hole reaches past `rect`, a part may stick out or have
  // its edges reversed; CompositeInto cuts each to what the image covers.
  return {{{rect.top, rect.left, hole.top, rect.right},
           {hole.bottom, rect.left, rect.bottom, rect.right},
           {hole.top, rect.left, hole.bottom, hole.left},
           {hole.top, hole.right, hole.bottom, rect.right}}};
}

}  // namespace

LongRect TFloatingImage::CoveredRect() const {
  LongRect rect = Bounds();
  if (shapeMask) rect = IntersectLongRects(rect, shapeMask->Bounds());
  if (secondMask) rect = IntersectLongRects(rect, secondMask->Bounds());
  return rect;
}

PixelBufferRef TFloatingImage::Coverage() const {
  const PixelBufferRef& own = channels[kTransparencySlot];
  // With at most one of the two present there is nothing to multiply, and the result is the
  // image's own buffer, not a copy. With both, the product goes into a clone, so that the image's
  // transparency stays as it is.
  if (!own || !shapeMask) return own ? own : shapeMask;
  const PixelBufferRef coverage = own->Clone();
  MultiplyChannels(*own, *shapeMask, *coverage, coverage->Bounds());
  return coverage;
}

bool TFloatingImage::ChangesTransparency() const {
  using enum BlendMode;
  const BlendMode mode = blend.mode;
  if (mode == kClear || mode == kRevert || mode == kBehind) return true;
  // These comparisons rest on the order of BlendMode: a mode that is added or moved there may fall
  // into or out of these ranges. The three modes above count even when transparency is to be
  // preserved.
  const bool paints = mode <= kDissolve || (mode >= kOverlay && mode <= kSoftLight) || mode == kDifference;
  return paints && !PreserveTransparencyForMode(mode, blend.preserveTransparency);
}

// The masks are shared by reference. That holds because OffsetBy puts a new buffer in place of the
// shape and leaves the old one to the other clones.
FloatingImageRef TFloatingImage::Clone() const {
  auto clone = MakeCounted<TFloatingImage>(channels.Clone());
  clone->shapeMask = shapeMask;
  clone->secondMask = secondMask;
  clone->blend = blend;
  clone->pastedBehind = pastedBehind;
  return clone;
}

FloatingImageRef TFloatingImage::Duplicate(PixelBufferRef newShapeMask) const {
  const LongRect rect = newShapeMask ? IntersectLongRects(Bounds(), newShapeMask->Bounds()) : Bounds();
  if (rect.IsEmpty()) return nullptr;
  FloatingImageRef duplicate = Clone();
  duplicate->shapeMask = std::move(newShapeMask);
  // Only the pixels are cut to the common rectangle. The new shape keeps its own bounds, and the
  // second mask and the blend come along from the clone.
  duplicate->channels = channels.CloneRect(rect);
  return duplicate;
}

void TFloatingImage::OffsetBy(LongPoint offset) {
  channels = channels.MovedBy(offset);
  if (shapeMask) shapeMask = NewMovedPixelBuffer(*shapeMask, offset);
}

void TFloatingImage::CompositeInto(ChannelSet destination, ImageMode mode, const LongRect& rect,
                                   Progress progress) const {
  // `destination` is this call's own set, so clearing the slot only keeps the compositing away
  // from the transparency; the caller's set still has it. If that was the only channel, nothing is
  // left to do below.
  if (!ChangesTransparency()) destination[kTransparencySlot].Clear();
  const LongRect covered = IntersectLongRects(rect, CoveredRect());
  if (covered.IsEmpty() || !destination.FirstPresent()) return;

  std::vector<const TPixelBuffer*> involved = channels.PresentBuffers();
  for (const TPixelBuffer* channel : destination.PresentBuffers()) involved.push_back(channel);
  involved.insert(involved.end(), {shapeMask.Get(), secondMask.Get()});
  // The parallel pieces follow the destination's tiles. Within each, the second iterator cuts
  // again at the tile edges of all buffers involved, because a moved image need not line up with
  // the destination.
  ForEachPieceInParallel(TTileIterator(*destination.FirstPresent(), covered), progress,
                         [&](const LongRect& tile) {
                           for (const LongRect& area : TTileIterator(involved, tile))
                             CompositeFloatingArea(*this, destination, mode, area);
                         });
}

bool WillOverhang(const TLayer& layer, const TFloatingImage& floating, ImageMode mode) {
  const LongRect covered = floating.CoveredRect();
  const bool hasAllColors = IsChannelInMask(CompositeCodeForMode(mode), floating.channels.PresenceMask());
  return !layer.KeepsTransparency() && floating.ChangesTransparency() && hasAllColors && !covered.IsEmpty() &&
         !layer.channels.Bounds().ContainsRect(covered);
}

ChannelSet ExtendLayerWithFloatingImage(const TLayer& layer, const TFloatingImage& floating, ImageMode mode) {
  if (!WillOverhang(layer, floating, mode)) return layer.alternate.channels;
  const LongRect canvas = layer.channels.Bounds();
  const LongRect covered = floating.CoveredRect();
  const LongRect content = layer.GetBounds();
  // Empty content is left out, so that its position cannot stretch the new bounds.
  const LongRect whole = content.IsEmpty() ? covered : content.Union(covered);
  ChannelSet extended;
  for (const int slot : SlotsInMask(layer.channels.PresenceMask())) {
    extended[slot] =
        NewConstantPixelBuffer(whole, 8, slot == kTransparencySlot ? 0 : WhiteInChannel(mode, slot));
    // The order matters: the canvas channels go over the alternate ones, because they already have
    // the image composited into them.
    if (layer.HasAlternate()) layer.alternate.channels[slot]->CopyAllTo(*extended[slot]);
    layer.channels[slot]->CopyAllTo(*extended[slot]);
  }
  // Only the parts outside the canvas are laid on here. Doing it inside as well would apply a
  // half-opaque image twice.
  for (const LongRect& part : PartsOutside(whole, canvas)) floating.CompositeInto(extended, mode, part);
  return extended;
}
