/*
 * Rewrites 8-bit colours in place, pixel by pixel, as the alpha of each pixel demands.
 */
#include "formats/raster/rows/transparency_rows.h"

#include <algorithm>

void WhitenHiddenPixels(Plane pixels, int colors, LongPoint size) {
  for (LongPoint at; at.v < size.v; ++at.v) {
    for (at.h = 0; at.h < size.h; ++at.h) {
      uint8_t* pixel = &pixels[at];
      if (pixel[colors] == 0) std::fill_n(pixel, colors, 255);
    }
  }
}

void DivideByAlpha(Plane color, ConstPlane alpha, LongPoint size) {
  for (LongPoint at; at.v < size.v; ++at.v) {
    for (at.h = 0; at.h < size.h; ++at.h) {
      const int share = alpha[at];
      // Half the alpha rounds to nearest: 50 at alpha 100 gives 12800 / 100 = 128.
      color[at] =
          static_cast<uint8_t>(share == 0 ? 255 : std::min((color[at] * 255 + share / 2) / share, 255));
    }
  }
}
