/*
 * Renders ellipses, classifies and subtracts masks, spreads values along lines and measures how a
 * channel stands out. Ellipses are measured in squared distances on a fixed-point unit circle, and
 * UniformEllipseCoverage judges a part by a few pixels with the formula that RenderEllipseCoverage
 * uses for each. The two routines that spread values carry a running one from left to right,
 * starting anew on each line.
 */
#include "pixels/masks/rows/selection_rows.h"

#include <algorithm>
#include <vector>

#include "pixels/rows/arithmetic.h"
#include "pixels/rows/sample_loop.h"

namespace rows {
namespace {

// This is 32768 squared, as half the ellipse's extent is scaled to 32768.
constexpr int64_t kUnitRadiusSquared = 1 << 30;

// The squared distances of a pixel's two edges from the ellipse's axis, where the ellipse is the unit circle.
struct EdgeSquares {
  EdgeSquares(int pixel, int extent) {
    const auto square = [extent](int64_t edge) {
      // In an extent of 4, pixel 0 has its edges at -32768 and -16384. The extent must not be 0.
      const int64_t distance = (2 * edge - extent) * 32768 / extent;
      return distance * distance;
    };
    least = std::min(square(pixel), square(pixel + 1));
    most = std::max(square(pixel), square(pixel + 1));
  }

  int64_t least;
  int64_t most;
};

uint8_t EllipseCoverage(const EdgeSquares& row, const EdgeSquares& column) {
  if (row.most + column.most <= kUnitRadiusSquared) return 255;
  int64_t inside = kUnitRadiusSquared - row.least - column.least;
  if (inside <= 0) return 0;
  // The two tests above leave 0 < inside < whole, so nothing is divided by zero; halving both
  // keeps their ratio.
  int64_t whole = row.most + column.most - row.least - column.least;
  for (; whole > 65535; whole /= 2) inside /= 2;
  // Row 0, column 1 of a 4 by 4 ellipse comes to three quarters: 191.25, rounded up to 192.
  return static_cast<uint8_t>((inside * 255 + whole - 1) / whole);
}

}  // namespace

void RenderEllipseCoverage(Plane to, const LongRect& part, LongPoint ellipseSize) {
  std::vector<EdgeSquares> columns;
  for (int h = part.left; h < part.right; ++h) columns.emplace_back(h, ellipseSize.h);
  for (int v = 0; v < part.Height(); ++v) {
    const EdgeSquares row(part.top + v, ellipseSize.v);
    for (int h = 0; h < part.Width(); ++h) to[{v, h}] = EllipseCoverage(row, columns[h]);
  }
}

std::optional<uint8_t> UniformEllipseCoverage(const LongRect& part, LongPoint ellipseSize) {
  const auto at = [&](LongPoint pixel) {
    return EllipseCoverage({pixel.v, ellipseSize.v}, {pixel.h, ellipseSize.h});
  };
  const LongRect pixels = part.MinusSides({0, 0, 1, 1});
  const LongPoint middle{ellipseSize.v / 2, ellipseSize.h / 2};
  // The pixel nearest the centre has the greatest coverage, so if it has none the part has none.
  // Likewise, between four full corners everything is full.
  if (at(pixels.Pin(middle)) == 0) return 0;
  const bool isFull = at(pixels.TopLeft()) == 255 && at({pixels.top, pixels.right}) == 255 &&
                      at({pixels.bottom, pixels.left}) == 255 && at(pixels.BottomRight()) == 255;
  return isFull ? std::optional<uint8_t>(255) : std::nullopt;
}

ROW_ROUTINE MaskBlock ClassifyMaskBlock(ConstPlane mask, LongPoint size) {
  uint8_t any = 0;
  uint8_t all = 255;
  ForEachSample(
      size,
      [&](uint8_t sample) {
        any |= sample;
        all &= sample;
      },
      mask);
  // A sample of 128 or more sets the top bit of `any`, and `all` keeps that bit only if every
  // sample has it.
  if (any < 128) return any == 0 ? MaskBlock::kEmpty : MaskBlock::kBelowHalf;
  if (all >= 128) return all == 255 ? MaskBlock::kFull : MaskBlock::kAboveHalf;
  return MaskBlock::kMixed;
}

ROW_ROUTINE void SubtractMask(ConstPlane mask, Plane to, LongPoint size) {
  ForEachSample(
      size, [](uint8_t taken, uint8_t& sample) { sample -= std::min(sample, taken); }, mask, to);
}

ROW_ROUTINE void SubtractInverseMask(ConstPlane mask, Plane to, LongPoint size) {
  ForEachSample(
      size, [](uint8_t kept, uint8_t& sample) { sample -= std::min(sample, Inverse(kept)); }, mask, to);
}

void DecayMaxAlongLines(Plane pixels, LongPoint size, int decay) {
  for (int v = 0; v < size.v; ++v) {
    int running = 0;
    for (int h = 0; h < size.h; ++h) {
      // With a decay of 10, the samples 50, 0, 45, 0 become 50, 40, 45, 35.
      running = std::max<int>(running - decay, pixels[{v, h}]);
      pixels[{v, h}] = static_cast<uint8_t>(running);
    }
  }
}

void PropagateNearest(Plane nearness, Plane labels, LongPoint size, Distances distances) {
  for (int v = 0; v < size.v; ++v) {
    uint8_t running = 0;
    uint8_t label = 0;
    for (LongPoint at{v, 0}; at.h < size.h; ++at.h) {
      // Stopping at 1 lets a label go on to the line's end if nothing nearer comes, since 0 means
      // that there is none yet. A nearness of 3, 0, 0, 0 runs as 3, 2, 1, 1.
      if (running > 1) --running;
      if (running == 0 || running < nearness[at]) {
        running = nearness[at];
        label = labels[at];
      }
      labels[at] = label;
      if (distances == Distances::kWrite) nearness[at] = running;
    }
  }
}

ROW_ROUTINE void ChannelExcess(ConstPlane a, ConstPlane b, ConstPlane c, Plane to, LongPoint size) {
  const auto compute = [](uint8_t own, uint8_t second, uint8_t third, uint8_t& result) {
    // The min makes this 0 when `own` is not the highest; 200 against 150 and 90 gives 50.
    const uint8_t excess = own - std::min(own, std::max(second, third));
    result = excess + Product(excess, Inverse(own));
  };
  ForEachSample(size, compute, a, b, c, to);
}

ROW_ROUTINE void ChannelDeficit(ConstPlane a, ConstPlane b, ConstPlane c, Plane to, LongPoint size) {
  const auto compute = [](uint8_t own, uint8_t second, uint8_t third, uint8_t& result) {
    // Here 40 against 90 and 150 gives 50, and 100 gives 0.
    const uint8_t deficit = std::max(own, std::min(second, third)) - own;
    result = deficit + Product(deficit, Inverse(std::max(second, third)));
  };
  ForEachSample(size, compute, a, b, c, to);
}

}  // namespace rows
