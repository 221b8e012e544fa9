/*
 * Does the geometry of a crop frame, held as size, angle and centre. Each change yields a new
 * frame, and points are given as v, then h. Resized and Turned do not limit the result to the
 * photo; Inside does that afterwards.
 */
#include "tools/crop/crop_frame.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr double kLargestCropAngle = std::numbers::pi / 4;

RealPoint AlongWidth(double angle) {
  return {std::sin(angle), std::cos(angle)};
}

RealPoint AlongHeight(double angle) {
  return {std::cos(angle), -std::sin(angle)};
}

// From the centre to the corner, in the frame's own axes.
RealPoint SideOfCorner(int corner) {
  return {corner < 2 ? -1.0 : 1.0, corner == 1 || corner == 2 ? 1.0 : -1.0};
}

// Corners run clockwise from the upper left: corner 1 has the side {-1, 1}, half a height up and
// half a width right of the centre.
RealPoint ExactCorner(const CropFrame& frame, int corner) {
  const RealPoint side = SideOfCorner(corner);
  return frame.centre + AlongWidth(frame.angle) * (side.h * frame.size.h / 2) +
         AlongHeight(frame.angle) * (side.v * frame.size.v / 2);
}

}  // namespace

CropFrame CropFrame::Of(const LongRect& rect) {
  const RealPoint size = ToRealPoint(rect.Size());
  return {size, 0, ToRealPoint(rect.TopLeft()) + size * 0.5};
}

Quad CropFrame::Corners() const {
  // One corner and two sides are rounded, not four corners, so opposite sides stay exactly equal
  // and parallel.
  const LongPoint first = Round(ExactCorner(*this, 0));
  const LongPoint across = Round(AlongWidth(angle) * size.h);
  const LongPoint down = Round(AlongHeight(angle) * size.v);
  return {first, first + across, first + across + down, first + down};
}

CropFrame CropFrame::Inside(const LongRect& bounds) const {
  CropFrame frame = *this;
  // 400 degrees becomes 40, and 60 is cut to 45.
  frame.angle =
      std::clamp(std::remainder(angle, 2 * std::numbers::pi), -kLargestCropAngle, kLargestCropAngle);
  const double cosine = std::cos(frame.angle), sine = std::abs(std::sin(frame.angle));
  // The size of the upright box around the turned frame: 100 high and 200 wide at 30 degrees needs
  // about 187 by 223. One factor then shrinks both sides, which keeps the ratio, and it never
  // enlarges.
  const RealPoint reach = {cosine * size.v + sine * size.h, cosine * size.h + sine * size.v};
  frame.size = size * (1 / std::max({1.0, reach.v / bounds.Height(), reach.h / bounds.Width()}));

  // Rounding may still make it a pixel too large.
  while (!LongRect::OfSize(bounds.Size()).ContainsRect(LongRect::OfSize(QuadBounds(frame.Corners()).Size())))
    frame.size = frame.size * (1 - 0.25 / std::max(frame.size.v, frame.size.h));

  const Quad corners = frame.Corners();
  const LongRect box = QuadBounds(corners);
  // In bounds from 0 to 100, a box 30 wide may start between 0 and 70; one at 80 is shifted by
  // -10.
  const LongPoint shift =
      bounds.MinusSides({0, 0, box.Height(), box.Width()}).Pin(box.TopLeft()) - box.TopLeft();
  // Measured from the exact corner, so that corner 0 lands on a whole pixel and Corners gives the
  // box just checked.
  return frame.Moved(ToRealPoint(corners[0] + shift) - ExactCorner(frame, 0));
}

CropFrame CropFrame::InRatio(double ratio) const {
  if (ratio == 0) return *this;
  // A square of 100 becomes 50 high at ratio 2, and 50 wide at ratio 0.5.
  const bool isTooHigh = size.h <= ratio * size.v;
  return {isTooHigh ? RealPoint{size.h / ratio, size.h} : RealPoint{size.v, size.v * ratio}, angle, centre};
}

CropFrame CropFrame::Resized(int corner, RealPoint delta, double ratio) const {
  const RealPoint side = SideOfCorner(corner);
  // The drag is split along the frame's own axes, and the sign makes outward growth positive:
  // corner 0 moved by {-10, -20} adds 10 to the height and 20 to the width of an upright frame.
  // Sides stop at 0 instead of turning over.
  const RealPoint newSize = {std::max(size.v + side.v * DotProduct(delta, AlongHeight(angle)), 0.0),
                             std::max(size.h + side.h * DotProduct(delta, AlongWidth(angle)), 0.0)};
  // An upright frame's sides lie on whole pixels, so that the opposite ones do not tremble.
  CropFrame frame = CropFrame{newSize, angle, centre}.InRatio(ratio);
  if (angle == 0) frame.size = ToRealPoint(Round(frame.size));
  const int opposite = CornerAfter(corner, 2);
  // The size has changed around the centre, so the frame is moved until the opposite corner is
  // back in place.
  return frame.Moved(ExactCorner(*this, opposite) - ExactCorner(frame, opposite));
}

CropFrame CropFrame::Turned(RealPoint from, RealPoint to) const {
  const RealPoint before = from - centre, after = to - centre;
  return {size, angle + std::atan2(CrossProduct(before, after), DotProduct(before, after)), centre};
}
