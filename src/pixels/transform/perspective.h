#pragma once

#include <array>

#include "foundation/geometry/real_geometry.h"
#include "pixels/transform/interpolation.h"

class TPixelBuffer;

// Where the top left, top right, bottom right and bottom left corners of a rectangle go.
using Quad = std::array<LongPoint, 4>;

// The point u across and w down the unit square goes to
// x = (a u + b w + c) / (g u + h w + 1) and y = (d u + e w + f) / (g u + h w + 1).
struct Projection {
  double a, b, c, d, e, f, g, h;
};

// Fails as the next one does.
Projection ProjectionOnto(const std::array<RealPoint, 4>& corners);

// Maps all of the source onto the quadrilateral, in perspective, and fills the rest of the destination with
// what lies beyond the source. Fails with kErrFlatQuadrilateral when no perspective gives those corners.
// For buffers of 1 or 8 bits. Fills the progress step that is open, and Escape cancels.
void MapChannelToQuad(const TPixelBuffer& source, TPixelBuffer& destination, const Quad& corners,
                      SourceSampling sampling);
