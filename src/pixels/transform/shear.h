#pragma once

#include "core/geometry.h"
#include "pixels/transform/interpolation.h"

class TPixelBuffer;

// Where the lines of a rectangle land: each is stretched by a scale and then starts at an offset, in pixels,
// from the edge of the destination rectangle. Both change evenly from the top or left edge to the opposite
// one. A negative scale mirrors.
struct ShearScale {
  double firstOffset = 0;
  double lastOffset = 0;
  double firstScale = 1;
  double lastScale = 1;
};

// For buffers of 1 or 8 bits. They fill the progress step that is open, and Escape cancels.

// Moves pixels along the rows; both rectangles have the same height.
void ShearScaleAcross(const TPixelBuffer& source, TPixelBuffer& destination, const LongRect& from,
                      const LongRect& to, const ShearScale& shear, SourceSampling sampling);
// Moves pixels along the columns; both rectangles have the same width.
void ShearScaleDown(const TPixelBuffer& source, TPixelBuffer& destination, const LongRect& from,
                    const LongRect& to, const ShearScale& shear, SourceSampling sampling);
