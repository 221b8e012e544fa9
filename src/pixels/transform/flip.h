#pragma once

#include "core/geometry.h"
#include "pixels/rows/plane.h"

class TPixelBuffer;

// The eight ways to lay a rectangle down: it is flipped first, and then transposed.
struct Flips {
  bool horizontal = false;  // left and right change places
  bool vertical = false;
  bool transpose = false;  // rows become columns

  constexpr LongPoint SizeAfter(LongPoint size) const { return transpose ? LongPoint{size.h, size.v} : size; }
  constexpr Flips Inverse() const { return transpose ? Flips{vertical, horizontal, true} : *this; }

  // Walks a block of `size` as the block that it becomes.
  template <typename Byte>
  BasicPlane<Byte> View(BasicPlane<Byte> block, LongPoint size) const {
    if (horizontal) block = block.Mirrored(size.h);
    if (vertical) block = block.UpsideDown(size.v);
    return transpose ? block.Transposed() : block;
  }

  friend constexpr bool operator==(Flips, Flips) = default;
};

// Where a rectangle lands when `from` is flipped and put at the top left corner of `to`.
LongRect MapFlippedRect(const LongRect& rect, const LongRect& from, const LongRect& to, Flips flips);

// Puts all of the source at the top left corner of the destination, which has the same depth. No pixel
// changes its value. Fills the progress step that is open, and Escape cancels.
void CopyFlippedTransposed(const TPixelBuffer& source, TPixelBuffer& destination, Flips flips);
