/*
 * Loads channels of one rectangle into consecutive planes of a single zero-filled buffer, so a
 * plane without a channel reads as 0.
 */
#include "commands/convert/color_block.h"

#include "pixels/flat_buffer.h"

ColorBlock::ColorBlock(const ChannelSet& channels, int count, const LongRect& rect)
    : rect_(rect), samples_(size_t{kPlanes} * rect.Width() * rect.Height()) {
  for (int slot = 0; slot < count; ++slot) LoadPlaneFromPixelBuffer(*channels[slot], rect, (*this)[slot]);
}

Plane ColorBlock::operator[](int slot) {
  return {samples_.data() + slot * PlaneSize(), rect_.Width()};
}
