/*
 * Keeps a layer's canvas pixels in step with its alternate set, which holds the full extent. To
 * move a layer, TrimToContent first makes such a set from the canvas, then MoveBy shifts a copy of
 * it and ExchangeWithAlternate redraws the canvas and swaps the sets. All redrawing goes through
 * ShowOnCanvas, which works on fresh buffers before it touches the layer's own.
 */
#include "document/image/layer.h"

#include <utility>

#include "document/image/image_data.h"
#include "document/image/layer_target.h"
#include "pixels/tile_iterator.h"

namespace {

PixelBufferRef CloneIfThere(const PixelBufferRef& channel) {
  return channel ? channel->Clone() : nullptr;
}

// Makes the layer's channels show the alternate ones, all or nothing.
void ShowOnCanvas(const TLayer& layer, const AlternateSet& alternate, ImageMode mode) {
  ChannelSet from = alternate.channels;
  ChannelSet to = layer.channels;
  from[kLayerMaskSlot] = alternate.mask;
  to[kLayerMaskSlot] = layer.mask;
  // Only channels present on both sides are redrawn, so an empty alternate set leaves the canvas
  // as it is.
  to.KeepMasked(from.PresenceMask());

  const ChannelSet fresh = to.Clone();
  const std::vector<int> slots = SlotsInMask(to.PresenceMask());
  for (const int slot : slots) {
    // The alternate may cover only part of the canvas; the rest becomes transparent, unmasked or
    // white.
    fresh[slot]->Fill(slot == kTransparencySlot ? 0
                      : slot == kLayerMaskSlot  ? 255
                                                : WhiteInChannel(mode, slot));
    from[slot]->CopyAllTo(*fresh[slot]);
  }
  // Everything above works on copies, so a failure there leaves the layer untouched. The layer
  // keeps its buffers and takes over just their tiles.
  for (const int slot : slots) to[slot]->TakeTilesOf(*fresh[slot], to[slot]->Bounds());
}

}  // namespace

LayerSource LayerSource::MovedBy(LongPoint offset) const {
  LayerSource moved = *this;
  for (RealPoint& corner : moved.corners) corner += ToRealPoint(offset);
  return moved;
}

TLayer::TLayer() = default;
TLayer::~TLayer() = default;

LongRect TLayer::GetBounds() const {
  if (HasAlternate()) return alternate.channels.Bounds();
  return HasTransparency() ? channels[kTransparencySlot]->GetContentBounds(0) : channels.Bounds();
}

LongRect TLayer::GetMaskBounds() const {
  if (alternate.mask) return alternate.mask->Bounds();
  return mask ? mask->GetContentBounds(255) : LongRect{};
}

LayerRef TLayer::CloneEmpty(const LongRect& bounds) const {
  auto clone = MakeCounted<TLayer>();
  clone->Attributes() = Attributes();
  clone->placeInFile = placeInFile;
  clone->channels = ChannelSet::Allocate(channels.PresenceMask(), bounds);
  if (mask) clone->mask = NewPixelBuffer(bounds);
  return clone;
}

LayerRef TLayer::Clone() const {
  auto clone = MakeCounted<TLayer>();
  clone->Attributes() = Attributes();
  clone->placeInFile = placeInFile;
  clone->channels = channels.Clone();
  clone->mask = CloneIfThere(mask);
  // The source is shared, not copied, which is possible because it is const; MoveBy puts a new one
  // in its place.
  clone->alternate = {alternate.channels.Clone(), CloneIfThere(alternate.mask), alternate.source};
  return clone;
}

void TLayer::CompactHiddenPixels() {
  const PixelBufferRef& transparency = channels[kTransparencySlot];
  for (int slot = 0; transparency && channels[slot]; ++slot) {
    TPixelBuffer& colors = *channels[slot];
    for (const LongRect& tile : TTileIterator(colors, colors.Bounds())) {
      // Tiles whose colours are already one value are left alone; the others become a plain 255
      // where nothing shows.
      if (transparency->GetFillValue(tile) == 0 && !colors.GetFillValue(tile)) colors.FillRect(tile, 255);
    }
  }
}

AlternateSet TLayer::GetFullPixels() const {
  // The source is left null here, even if the layer has one.
  return {HasAlternate() ? alternate.channels : channels, alternate.mask ? alternate.mask : mask};
}

void TLayer::DropRedundantAlternates() {
  if (alternate.channels.Bounds() == channels.Bounds()) alternate.channels.Clear();
  if (alternate.mask && mask && alternate.mask->Bounds() == mask->Bounds()) alternate.mask.Clear();
}

void TLayer::TrimToContent() {
  // Built in a copy and stored last, so a failed clone changes nothing. A part without content
  // gets no alternate.
  AlternateSet trimmed = alternate;
  if (const LongRect bounds = GetBounds(); !HasAlternate() && !bounds.IsEmpty())
    trimmed.channels = channels.CloneRect(bounds);
  // An unlinked mask does not move with the layer, so it needs no alternate.
  if (maskLinked && !alternate.mask) {
    if (const LongRect bounds = GetMaskBounds(); !bounds.IsEmpty()) trimmed.mask = mask->CloneRect(bounds);
  }
  alternate = std::move(trimmed);
}

void TLayer::ResetFromAlternate(ImageMode mode) {
  ShowOnCanvas(*this, alternate, mode);
}

void TLayer::ExchangeWithAlternate(AlternateSet& other, ImageMode mode) {
  ShowOnCanvas(*this, other, mode);
  // Swapped only after the drawing has succeeded; `other` then holds the former set, and passing
  // it in again exchanges them back.
  std::swap(alternate, other);
}

void TLayer::MoveBy(LongPoint offset, ImageMode mode) {
  if (offset == LongPoint{}) return;
  AlternateSet moved = alternate;
  moved.channels = moved.channels.MovedBy(offset);
  if (moved.mask && maskLinked) moved.mask = NewMovedPixelBuffer(*moved.mask, offset);
  if (moved.source) moved.source = std::make_shared<const LayerSource>(moved.source->MovedBy(offset));
  ExchangeWithAlternate(moved, mode);
}
