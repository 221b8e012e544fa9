/*
 * Brings pixels from channels into a patch and back, multiplying the colours by the transparency
 * on the way in and dividing it out again on the way out, and skipping both where the patch is
 * opaque.
 */
#include "paint/strokes/patch.h"

#include "pixels/flat_buffer.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/rows/coverage_rows.h"

Patch::Patch(ChannelMask colors, LongPoint size)
    : slots_(colors | ChannelMaskBit(kTransparencySlot)), size_(size) {
  for (const int slot : SlotsInMask(slots_)) planes_.try_emplace(slot, size);
}

bool Patch::IsOpaque() const {
  return rows::UniformRowsValue((*this)[kTransparencySlot], size_) == 255;
}

void Patch::Load(const ChannelSet& from, LongPoint corner) {
  for (const auto& [slot, plane] : planes_) {
    if (from[slot]) {
      LoadPlaneFromPixelBuffer(*from[slot], LongRect::At(corner, size_), plane.Samples(),
                               {OutsideMode::kRepeatEdge});
    } else {
      // A missing transparency becomes 255, which is opaque and lets Load stop before the
      // multiplication.
      rows::FillRows(plane.Samples(), size_, 255);
    }
  }
  if (IsOpaque()) return;
  for (const auto& [slot, plane] : planes_) {
    if (slot == kTransparencySlot) continue;
    rows::ApplyMatte(rows::Matte::kBlack, plane.Samples(), (*this)[kTransparencySlot], plane.Samples(),
                     size_);
  }
}

void Patch::Store(const ChannelSet& to, LongPoint corner) const {
  const bool isOpaque = IsOpaque();
  // The divided colours go here, so that the patch keeps its multiplied ones and can be mixed
  // further.
  const ScratchPlane plain(size_);
  for (const auto& [slot, plane] : planes_) {
    const bool divides = !isOpaque && slot != kTransparencySlot;
    if (divides) {
      rows::RemoveMatte(rows::Matte::kBlack, plane.Samples(), (*this)[kTransparencySlot], plain.Samples(),
                        size_);
    }
    StorePlaneInPixelBuffer(*to[slot], LongRect::At(corner, size_),
                            divides ? plain.Samples() : plane.Samples());
  }
}
