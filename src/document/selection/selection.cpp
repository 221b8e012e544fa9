/*
 * Answers what is selected, from the floating image's shape when one floats and otherwise from the
 * stored mask. The questions about emptiness and full coverage all go through the area clipped to
 * the document, while the floating state itself lives in the document's image data. Each change
 * made here ends with the selectionChanged signal, so listeners find the new state.
 */
#include "document/selection/selection.h"

#include <utility>

#include "document/image/image_document.h"

namespace {

SelectedArea AreaOfMask(const PixelBufferRef& mask, const LongRect& rect) {
  // No mask and an empty rectangle both count as solid, so an area that is not solid has a mask to
  // read.
  return {rect, mask, !mask || rect.IsEmpty() || mask->GetFillValue(rect) == 255};
}

}  // namespace

SelectedArea TSelection::GetSelectionMask() const {
  const FloatingImageRef& floating = GetFloatingImage();
  if (!floating) return AreaOfMask(mask_, mask_ ? mask_->Bounds() : LongRect{});
  const PixelBufferRef& shape = floating->shapeMask;
  return AreaOfMask(shape,
                    shape ? IntersectLongRects(floating->Bounds(), shape->Bounds()) : floating->Bounds());
}

SelectedArea TSelection::GetClippedSelection() const {
  const SelectedArea whole = GetSelectionMask();
  const LongRect clipped = IntersectLongRects(whole.rect, document_.GetBounds());
  // Solidity is worked out again, since a mask that is soft only beyond the canvas becomes solid
  // once clipped.
  return clipped == whole.rect ? whole : AreaOfMask(whole.mask, clipped);
}

bool TSelection::IsSelectionEmpty() const {
  const SelectedArea area = GetClippedSelection();
  // With nothing selected the area is solid, which answers false before the null mask is touched.
  return !area.isSolid && area.mask->IsRectBelowHalf(area.rect);
}

bool TSelection::SelectsEverything() const {
  return !HasFloatingImage() && CoversEverything();
}

bool TSelection::CoversEverything() const {
  const SelectedArea area = GetClippedSelection();
  return HasSelection() && area.isSolid && area.rect == document_.GetBounds();
}

void TSelection::SetSelection(PixelBufferRef mask) {
  if (mask == mask_) return;
  mask_ = std::move(mask);
  document_.Signals().selectionChanged.Emit();
}

const FloatingImageRef& TSelection::GetFloatingImage() const {
  return document_.ImageData()->Floating().image;
}

bool TSelection::FloatingHasExactChannels(ChannelMask channels) const {
  // The XOR leaves the channels that only one side has, and the AND keeps just those before the
  // transparency slot.
  return HasFloatingImage() && ((GetFloatingImage()->channels.PresenceMask() ^ channels) &
                                ChannelMaskOfFirst(kTransparencySlot)) == 0;
}

bool TSelection::FloatingHasAllChannels(ChannelMask channels) const {
  return HasFloatingImage() && (channels & ~GetFloatingImage()->channels.PresenceMask()) == 0;
}

void TSelection::SwapFloating(FloatingImageRef& other, Progress progress) {
  TImageData& image = *document_.ImageData();
  // Copied before the swap replaces it: both the place that the old image leaves and the one that
  // the new image takes must be redrawn.
  const FloatingState before = image.Floating();
  image.SwapFloating(other, progress);
  document_.InvalidateRect(before.under.PresenceMask(), before.changed);
  document_.InvalidateRect(image.Floating().under.PresenceMask(), image.Floating().changed);
  document_.Signals().selectionChanged.Emit();
}

void TSelection::ExchangeFloating(FloatingState& other) {
  document_.ImageData()->ExchangeFloating(other);
  document_.Signals().selectionChanged.Emit();
}
