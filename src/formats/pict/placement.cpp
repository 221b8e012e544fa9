/*
 * Works out the image size from the first opcode's source and destination, then places each
 * opcode's band in that image. The constructor sets the two factors from frame units to pixels,
 * which Place uses afterwards. Place must be called in file order, since it remembers where the
 * last band ended.
 */
#include "formats/pict/placement.h"

#include <algorithm>
#include <cmath>

#include "pixels/image_limits.h"

namespace pict {
namespace {

// Far outside any image, and far from overflowing.
constexpr int32_t kFarthest = 1 << 24;

int32_t Scaled(int32_t length, double factor) {
  // The limit is applied while the value is still a double, so a huge product cannot overflow the
  // cast.
  return static_cast<int32_t>(std::min<double>(std::round(length * factor), kFarthest));
}

}  // namespace

PICTPlacement::PICTPlacement(const LongRect& frame, const PixelMap& map, const LongRect& source,
                             const LongRect& destination)
    : origin_(frame.TopLeft()), imageSize_(frame.Size()) {
  // FromFrame refuses empty rectangles, which keeps the divisions below from meeting a zero.
  const LongPoint to = FromFrame(source, destination).Size(), from = source.Size();
  horizontalFactor_ = static_cast<double>(from.h) / to.h;
  verticalFactor_ = static_cast<double>(from.v) / to.v;

  // The height of a thin band is too coarse a measure: take a better one that agrees with it.
  if (to.v >= 2 && to.v != imageSize_.v && (map.verticalResolution > 0 || from.h > from.v)) {
    const double better =
        map.verticalResolution > 0 ? FixedToReal(map.verticalResolution) / kPointsInInch : horizontalFactor_;
    // Eight rows on a height of 2 may mean any factor from 8/3 to 8; a resolution of 300 gives
    // 4.17 and replaces the rough 4.
    if (from.v / (to.v + 1.0) <= better && better <= from.v / (to.v - 1.0)) verticalFactor_ = better;
  }
  const bool frameCountsPixels = from.h != to.h && from.h == imageSize_.h;
  if (!frameCountsPixels)
    imageSize_ = {Scaled(imageSize_.v, verticalFactor_), Scaled(imageSize_.h, horizontalFactor_)};
  Require(std::max(imageSize_.v, imageSize_.h) <= kMaxImageSide);
}

Fixed PICTPlacement::Resolution() const {
  return RealToFixed(Scaled(kPointsInInch, horizontalFactor_));
}

LongRect PICTPlacement::FromFrame(const LongRect& source, const LongRect& destination) const {
  const LongRect moved = destination - origin_;
  Require(!source.IsEmpty() && !moved.IsEmpty() && moved.top >= 0 && moved.left >= 0);
  return moved;
}

LongRect PICTPlacement::Place(LongRect source, LongRect destination) {
  destination = FromFrame(source, destination);
  destination.left = Scaled(destination.left, horizontalFactor_);
  destination.right = Scaled(destination.right, horizontalFactor_);
  // A band that counts its rows from 0 again continues below the last: two of 0 to 8 become 0 to 8
  // and 8 to 16.
  if (source.top == 0) source += {rowOffset_, 0};
  rowOffset_ = std::min(source.bottom, kFarthest);

  if (verticalFactor_ != 1) {
    const auto isNear = [&](int32_t row, int32_t coarse) {
      return (coarse - 1) * verticalFactor_ < row && row < (coarse + 1) * verticalFactor_;
    };
    // When both edges lie within one frame unit, the source's exact rows are used, so rounding
    // leaves no gaps between bands.
    const bool agrees = isNear(source.top, destination.top) && isNear(source.bottom, destination.bottom);
    destination.top = agrees ? source.top : Scaled(destination.top, verticalFactor_);
    destination.bottom = agrees ? source.bottom : Scaled(destination.bottom, verticalFactor_);
  }
  Require(destination.Size() == source.Size() && destination.top >= 0 && destination.left < imageSize_.h);
  destination.right = std::min(destination.right, imageSize_.h);
  // A band wholly below the image ends with bottom equal to top, hence no rows.
  destination.bottom = std::max(std::min(destination.bottom, imageSize_.v), destination.top);
  return destination;
}

}  // namespace pict
