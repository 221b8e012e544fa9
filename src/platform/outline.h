#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "core/geometry.h"

namespace platform {

// Shapes of lines and cubic curves, as a value: a glyph, a line of words, a piece of artwork. Filling closes
// every contour. All in this file may be used from any thread.
class Outline {
public:
  using Point = BasicPoint<double>;
  // A curve takes three points, its end last; the others take one.
  enum class Step : uint8_t { kMove, kLine, kCurve };

  void MoveTo(Point point);
  void LineTo(Point point);
  void CurveTo(Point firstControl, Point secondControl, Point end);
  void Append(const Outline& other, Point offset = {});

  bool IsEmpty() const { return steps_.empty(); }
  std::span<const Step> Steps() const { return steps_; }
  std::span<const Point> Points() const { return points_; }
  // Around all points, those that steer curves too.
  BasicRect<double> Bounds() const;

  // With every point put through `map`, which should be affine.
  template <typename Map>
  [[nodiscard]] Outline Mapped(Map map) const {
    Outline mapped = *this;
    for (Point& point : mapped.points_) point = map(point);
    return mapped;
  }

private:
  std::vector<Step> steps_;
  std::vector<Point> points_;
};

// Glyphs are filled by winding.
enum class OutlineFill { kWinding, kEvenOdd };

// How much of each of the pixels lies inside, from 0 to 255: their rows from the top, without gaps. The pixel
// v, h is the square from v, h to v + 1, h + 1. Pieces of one outline fit together to within a few levels.
std::vector<uint8_t> CoverageOf(const Outline& outline, const LongRect& pixels,
                                OutlineFill fill = OutlineFill::kWinding);

// What a round pen of this width covers as it follows the outline; fill it by winding.
Outline StrokeOf(const Outline& outline, double width);

}  // namespace platform
