/*
 * Blends shapes with soft edges into a port, one device pixel at a time. Both entry points reduce
 * their shape to a function that gives the signed distance from a point to the edge. The shared
 * painter calls it for the middle of each device pixel and turns the distance into a coverage, by
 * which the colour is mixed with what lies below.
 */
#include "graphics/drawing/smooth_shapes.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "graphics/ports/port.h"

namespace {

platform::Pixel Covered(platform::Pixel below, RGB16Color color, double coverage) {
  const auto mix = [&](int shift, uint16_t channel) {
    const double old = (below >> shift) & 0xff;
    return static_cast<platform::Pixel>(std::lround(old + ((channel >> 8) - old) * coverage)) << shift;
  };
  return platform::kBlackPixel | mix(16, color.red) | mix(8, color.green) | mix(0, color.blue);
}

// `distanceTo` is given a point relative to the top left of `bounds`, and is negative inside the shape.
void PaintByDistance(GraphicsPort& port, const LongRect& bounds, RGB16Color color, const auto& distanceTo) {
  const double ratio = port.Grid().Ratio();
  const LongPoint corner = port.ToDevice(bounds.TopLeft());
  port.PaintRows(port.ToDevice(Region(bounds)), [&](LongPoint start, std::span<platform::Pixel> pixels) {
    LongPoint at = start - corner;
    for (platform::Pixel& pixel : pixels) {
      const double distance = distanceTo(ExactPoint{(at.v + 0.5) / ratio, (at.h++ + 0.5) / ratio});
      // A middle right on the edge gives one half, and the ramp from 0 to 1 is one device pixel
      // wide whatever the ratio.
      pixel = Covered(pixel, color, std::clamp(0.5 - distance * ratio, 0.0, 1.0));
    }
  });
}

}  // namespace

void FillRoundedRect(GraphicsPort& port, const LongRect& rect, double radius, RGB16Color color) {
  const ExactPoint half = {rect.Height() / 2.0, rect.Width() / 2.0};
  PaintByDistance(port, rect, color, [&](ExactPoint point) {
    // In a 10 by 10 rectangle with radius 3, the point (5, 0.5) gives 0 and 2.5, so it lies 0.5
    // inside.
    return std::hypot(std::max(std::abs(point.v - half.v) - half.v + radius, 0.0),
                      std::max(std::abs(point.h - half.h) - half.h + radius, 0.0)) -
           radius;
  });
}

void DrawSmoothLine(GraphicsPort& port, ExactPoint from, ExactPoint to, double width, RGB16Color color) {
  const auto whole = [](ExactPoint p) { return LongPoint{int32_t(p.v), int32_t(p.h)}; };
  // Half the width would hold the line itself; the rest makes room for the dropped fractions of
  // its ends and for the soft edge.
  const int32_t rim = int32_t(width) + 2;
  const LongRect bounds = LongRect::FromPoints(whole(from), whole(to)).InsetByPoint({-rim, -rim});
  const ExactPoint start = from - ExactPoint{double(bounds.top), double(bounds.left)};
  const ExactPoint way = to - from;
  const double squared = way.v * way.v + way.h * way.h;
  PaintByDistance(port, bounds, color, [&](ExactPoint point) {
    const ExactPoint p = point - start;
    // A line without length keeps `along` at 0 instead of dividing by 0, and comes out as a disc.
    const double along = squared > 0 ? std::clamp((p.v * way.v + p.h * way.h) / squared, 0.0, 1.0) : 0;
    return std::hypot(p.v - along * way.v, p.h - along * way.h) - width / 2;
  });
}
