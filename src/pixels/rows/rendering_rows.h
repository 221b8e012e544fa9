#pragma once

#include "pixels/rows/file_rows.h"
#include "pixels/rows/pixel_plane.h"

// What 32-bit pixels that somebody else has drawn need of an image. `size` is {rows, columns}.
namespace rows {

// These two leave out the scratch lane.
bool ArePixelsGray(PixelPlane pixels, LongPoint size);
// Of pixels that are known to be gray.
bool ArePixelsBlackOrWhite(PixelPlane pixels, LongPoint size);
bool IsScratchLaneUsed(PixelPlane pixels, LongPoint size);

// Of all blocks so far.
struct RenderingTraits {
  bool isPartlyTransparent = false;
  bool isGray = true;
  bool isBlackAndWhite = true;
};

// Finds the transparency of a drawing from two renderings of it. That on white becomes the colours multiplied
// by the alpha; where nothing was drawn, it stays white.
void RecoverTransparency(PixelPlane onBlack, const RGBPlanes& onWhite, Plane alpha, LongPoint size,
                         RenderingTraits& traits);

}  // namespace rows
