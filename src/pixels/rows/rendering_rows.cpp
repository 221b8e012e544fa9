/*
 * Answers questions about a block of rendered pixels, and works out transparency from one picture
 * drawn on black and on white. The three tests share AreAllPixels, which stops at the first row
 * that fails and answers true for an empty block.
 */
#include "pixels/rows/rendering_rows.h"

#include <algorithm>

#include "pixels/rows/arithmetic.h"

namespace rows {
namespace {

bool AreAllPixels(PixelPlane pixels, LongPoint size, auto holds) {
  for (int row = 0; row < size.v; ++row) {
    if (!std::all_of(pixels.Row(row), pixels.Row(row) + size.h, holds)) return false;
  }
  return true;
}

bool IsBlackOrWhite(uint8_t value) {
  return value == 0 || value == 255;
}

}  // namespace

bool ArePixelsGray(PixelPlane pixels, LongPoint size) {
  return AreAllPixels(pixels, size, [](uint32_t pixel) {
    return LaneOf(pixel, Lane::kRed) == LaneOf(pixel, Lane::kGreen) &&
           LaneOf(pixel, Lane::kGreen) == LaneOf(pixel, Lane::kBlue);
  });
}

bool ArePixelsBlackOrWhite(PixelPlane pixels, LongPoint size) {
  // Looks at red alone, so the answer covers the whole colour only if ArePixelsGray holds too.
  return AreAllPixels(pixels, size, [](uint32_t pixel) { return IsBlackOrWhite(LaneOf(pixel, Lane::kRed)); });
}

bool IsScratchLaneUsed(PixelPlane pixels, LongPoint size) {
  return !AreAllPixels(pixels, size, [](uint32_t pixel) { return LaneOf(pixel, Lane::kScratch) == 0; });
}

void RecoverTransparency(PixelPlane onBlack, const RGBPlanes& onWhite, Plane alpha, LongPoint size,
                         RenderingTraits& traits) {
  for (LongPoint at; at.v < size.v; ++at.v) {
    for (at.h = 0; at.h < size.h; ++at.h) {
      const uint32_t black = onBlack.Row(at.v)[at.h];
      uint8_t& red = onWhite[0][at];
      uint8_t& green = onWhite[1][at];
      uint8_t& blue = onWhite[2][at];
      // White shows through a clear pixel equally in the three channels. The smallest difference
      // is taken, so that the subtraction cannot bring a channel below its value on black.
      const int lifted = std::min({red - LaneOf(black, Lane::kRed), green - LaneOf(black, Lane::kGreen),
                                   blue - LaneOf(black, Lane::kBlue)});
      const auto shineThrough = static_cast<uint8_t>(std::max(lifted, 0));
      alpha[at] = Inverse(shineThrough);
      if (shineThrough > 0) traits.isPartlyTransparent = true;
      // With 100 on black and 227 on white, 127 shines through and 100 remains. A fully clear
      // pixel is not reduced and stays white.
      if (shineThrough < 255) {
        for (uint8_t* value : {&red, &green, &blue}) *value -= shineThrough;
      }
      // These flags only go from true to false, so the caller sets them beforehand and can carry
      // them over several blocks.
      traits.isGray &= red == green && green == blue;
      traits.isBlackAndWhite &= traits.isGray && IsBlackOrWhite(red) && IsBlackOrWhite(alpha[at]);
    }
  }
}

}  // namespace rows
