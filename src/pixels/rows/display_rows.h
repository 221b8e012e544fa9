#pragma once

#include <array>
#include <cstdint>

#include "pixels/rows/pixel_plane.h"
#include "pixels/rows/plane.h"

// From channels to the pixels of the screen. `size` is {rows, columns}. To reduce, pass a source that skips
// samples (BasicPlane::Sampled); to fill one lane, give PixelPlane::Samples to CopyRows or MapRows.
namespace rows {

using PixelTable = std::array<uint32_t, 256>;

// These make opaque pixels.
void PlanesToXRGB(ConstPlane red, ConstPlane green, ConstPlane blue, PixelPlane to, LongPoint size);
void GrayToXRGB(ConstPlane from, PixelPlane to, LongPoint size, const MapTable& displayGray);
void IndexedToXRGB(ConstPlane from, PixelPlane to, LongPoint size, const PixelTable& palette);

// In the order of the lanes: alpha, red, green and blue, or cyan, magenta, yellow and black.
void FourPlanesToPixels(const std::array<ConstPlane, 4>& from, PixelPlane to, LongPoint size);
void FillPixels(PixelPlane to, LongPoint size, uint32_t pixel);

struct Checkerboard {
  LongPoint phase;     // where the block's corner lies on the board; may be negative
  int squareSize = 8;  // a power of two
  uint32_t first = 0;  // the colour of the square at (0, 0)
  uint32_t second = 0;
};

void FillChecker(PixelPlane to, LongPoint size, const Checkerboard& board);

// These take the scratch lane as the alpha, and leave opaque pixels.
void CompositeOverColor(PixelPlane pixels, LongPoint size, uint32_t color);
void CompositeOverChecker(PixelPlane pixels, LongPoint size, const Checkerboard& board);
// The same with the alpha ramp[scratch lane]: 0 shows the overlay's colour, 255 the pixel.
void BlendOverlayColor(PixelPlane pixels, LongPoint size, const MapTable& ramp, uint32_t color);

// Each pixel becomes a square of `factor` by `factor`. `size` is the source's; the blocks must not overlap.
void ZoomXRGB(PixelPlane from, PixelPlane to, LongPoint size, int factor);
void ZoomByteRows(ConstPlane from, Plane to, LongPoint size, int factor);

}  // namespace rows
