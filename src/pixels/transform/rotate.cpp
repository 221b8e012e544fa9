/*
 * Turns a channel by splitting the angle into whole quarter turns and a slant of at most 45
 * degrees. The quarter turns are a plain copy with flips; the slant is made by two shears, along
 * the rows and then along the columns. RotatedSize and RotatedRectPlacement go through the same
 * split, so a caller can size and place the destination before RotateChannel fills it.
 */
#include "pixels/transform/rotate.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "codes/pixels.h"
#include "core/failure.h"
#include "foundation/geometry/real_geometry.h"
#include "foundation/progress/progress.h"
#include "pixels/image_limits.h"
#include "pixels/pixel_buffer.h"
#include "pixels/transform/shear.h"

namespace {

double Radians(Angle angle) {
  return angle * std::numbers::pi / kStraightAngle;
}

// About the origin.
RealPoint Rotated(RealPoint point, Rotation rotation) {
  // A flip here negates a coordinate, since it is taken about the origin. For a right turn the
  // flips take {v, h} to {h, -v}, so a point right of the origin ends below it.
  const auto [flips, residual] = rotation;
  point = {flips.vertical ? -point.v : point.v, flips.horizontal ? -point.h : point.h};
  if (flips.transpose) point = {point.h, point.v};
  const double sine = std::sin(Radians(residual));
  const double cosine = std::cos(Radians(residual));
  return {point.v * cosine + point.h * sine, point.h * cosine - point.v * sine};
}

// The rows are moved first, which brings every pixel to its final column, and then the columns.
void RotateByShears(const TPixelBuffer& source, TPixelBuffer& destination, Angle angle,
                    SourceSampling sampling) {
  const double sine = std::sin(Radians(std::abs(angle)));
  const double cosine = std::cos(Radians(std::abs(angle)));
  const LongRect& from = source.Bounds();
  const LongRect& to = destination.Bounds();

  const double slant = from.Height() * sine;
  const double lowEnd = from.Width() * sine;
  // The first column starts above the destination. A square of 100 pixels turned by 45 degrees is
  // 142 wide, so the offsets run from 70.7 - 142 = -71.3 to 70.7.
  const double highEnd = lowEnd - sine * to.Width() / cosine;
  ShearScale across{slant, 0, cosine, cosine};
  ShearScale down{highEnd, lowEnd, 1 / cosine, 1 / cosine};
  // Turning the other way is the mirror image, so the offsets at the two ends change places and
  // the scales stay.
  if (angle < 0) {
    std::swap(across.firstOffset, across.lastOffset);
    std::swap(down.firstOffset, down.lastOffset);
  }

  const LongRect between = LongRect::At(from.TopLeft(), {from.Height(), to.Width()});
  const PixelBufferRef sheared = NewPixelBuffer(between, source.Depth());
  {
    // The block ends this part before the second shear, which fills what is left of the step.
    const auto firstHalf = BeginProgressPart(0.5);
    ShearScaleAcross(source, *sheared, from, between, across, sampling);
  }
  ShearScaleDown(*sheared, destination, between, to, down, sampling);
}

}  // namespace

Angle NormalizeAngle(Angle angle) {
  // The remainder keeps the sign of the angle, so one correction either way is enough: 27000
  // becomes -9000, and -18000 becomes 18000.
  angle %= kFullAngle;
  if (angle > kStraightAngle) return angle - kFullAngle;
  return angle <= -kStraightAngle ? angle + kFullAngle : angle;
}

Rotation NormalizeRotation(Angle angle) {
  constexpr Angle kLargestResidual = kRightAngle / 2;
  angle = NormalizeAngle(angle);
  // The limits themselves stay with the smaller turn: 13500 is a right turn and 4500 more, 13501 a
  // half turn and -4499.
  if (std::abs(angle) > kRightAngle + kLargestResidual) {
    return {{.horizontal = true, .vertical = true}, angle + (angle > 0 ? -kStraightAngle : kStraightAngle)};
  }
  if (angle > kLargestResidual) return {{.vertical = true, .transpose = true}, angle - kRightAngle};
  if (angle < -kLargestResidual) return {{.horizontal = true, .transpose = true}, angle + kRightAngle};
  return {{}, angle};
}

LongPoint RotatedSize(LongPoint size, Angle angle) {
  const auto [quarterTurns, residual] = NormalizeRotation(angle);
  size = quarterTurns.SizeAfter(size);
  // Quarter turns give whole sides, to which the rounding below would add a pixel.
  if (residual == 0) return size;

  const double sine = std::sin(Radians(std::abs(residual)));
  const double cosine = std::cos(Radians(std::abs(residual)));
  const RealPoint exact{size.v * cosine + size.h * sine, size.h * cosine + size.v * sine};
  if (std::max(exact.v, exact.h) >= kMaxImageSide) RaiseFailure(kErrImageTooLarge);
  return {static_cast<int32_t>(exact.v) + 1, static_cast<int32_t>(exact.h) + 1};
}

LongRect RotatedRectPlacement(const LongRect& rect, const LongRect& pivot, Angle angle, Rounding halves) {
  const Rotation rotation = NormalizeRotation(angle);
  const RealPoint middle = (ToRealPoint(pivot.TopLeft()) + ToRealPoint(pivot.BottomRight())) * 0.5;
  const auto turned = [&](int32_t v, int32_t h) {
    return Rotated(ToRealPoint({v, h}) - middle, rotation) + middle;
  };
  // With a slant the outermost points come from both diagonals, so all four corners are turned.
  const RealRect bounds =
      RealRect::FromPoints(turned(rect.top, rect.left), turned(rect.bottom, rect.right))
          .Union(RealRect::FromPoints(turned(rect.top, rect.right), turned(rect.bottom, rect.left)));

  // Tips a half over and leaves a whole number where it is.
  const double nudge = rotation.residual != 0 ? 0 : halves == Rounding::kUp ? 0.25 : -0.25;
  return LongRect::At(Round(bounds.TopLeft() + RealPoint{nudge, nudge}), RotatedSize(rect.Size(), angle));
}

void RotateChannel(const TPixelBuffer& source, TPixelBuffer& destination, Angle angle,
                   SourceSampling sampling) {
  const auto [quarterTurns, residual] = NormalizeRotation(angle);
  // 16-bit samples must end here, as the shears take only 1 and 8 bits.
  if (residual == 0) return CopyFlippedTransposed(source, destination, quarterTurns);
  if (quarterTurns == Flips{}) return RotateByShears(source, destination, residual, sampling);

  const LongRect& bounds = source.Bounds();
  const PixelBufferRef turned =
      NewPixelBuffer(MapFlippedRect(bounds, bounds, bounds, quarterTurns), source.Depth());
  {
    const auto quickPart = BeginProgressPart(0.1);
    CopyFlippedTransposed(source, *turned, quarterTurns);
  }
  RotateByShears(*turned, destination, residual, sampling);
}
