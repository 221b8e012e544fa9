/*
 * Draws an image whose pixels come from elsewhere. An effect here pairs RunWarp with a rule for
 * how much of the source a target needs: ShiftingWarp adds a fixed reach, SmoothWarp tries the
 * warp on a grid. RunWarp then pins each place into the canvas and chooses between one cubic
 * sample and four linear ones by how far the neighbours' places lie apart. Both rules leave room
 * for the pixels that the samples read around their places.
 */
#include "filters/distort/warp.h"

#include <array>
#include <utility>
#include <vector>

#include "filters/base/rows/field_rows.h"

namespace {

// From this distance between the places of neighbours on, single samples would miss things.
constexpr double kShrinkingStep = 1.4;

using WarpSums = std::array<float, Block::kColors + 1>;

// Reads 4 by 4 pixels, from one before the place to two after it, so the caller must pin the place
// that far inside `from`.
void AddCubicSample(const Block& from, Place place, float share, WarpSums& sums) {
  const LongPoint pixel = PixelAtOrBefore(place);
  const std::array<float, 4> down = rows::CubicWeights(float(place.imag() - pixel.v));
  const std::array<float, 4> across = rows::CubicWeights(float(place.real() - pixel.h));
  for (int plane = 0; plane < from.CountPlanes(); ++plane) {
    const Plane samples = from.At(plane, pixel - LongPoint{1, 1});
    float sum = 0;
    for (int v = 0; v < 4; ++v) {
      const uint8_t* row = samples.Row(v);
      sum += down[v] * (across[0] * row[0] + across[1] * row[1] + across[2] * row[2] + across[3] * row[3]);
    }
    sums[plane] += share * sum;
  }
}

// Where four samples are mixed, straight lines between the pixels do.
void AddLinearSample(const Block& from, Place place, float share, WarpSums& sums) {
  const LongPoint pixel = PixelAtOrBefore(place);
  const auto down = float(place.imag() - pixel.v), across = float(place.real() - pixel.h);
  const std::array<float, 4> weights = {share * (1 - down) * (1 - across), share * (1 - down) * across,
                                        share * down * (1 - across), share * down * across};
  for (int plane = 0; plane < from.CountPlanes(); ++plane) {
    const Plane samples = from.At(plane, pixel);
    const uint8_t *upper = samples.Row(0), *lower = samples.Row(1);
    sums[plane] +=
        weights[0] * upper[0] + weights[1] * upper[1] + weights[2] * lower[0] + weights[3] * lower[1];
  }
}

}  // namespace

void RunWarp(const Warp& warp, const Block& from, Block& to, const LongRect& canvas) {
  const LongRect area = to.Area();
  // Leaves out the border that a cubic sample reads beyond its own pixel.
  const LongRect readable = from.Area().PlusSides({1, 1, -2, -2});
  const auto placesOfRow = [&](int32_t v) {
    std::vector<Place> places;
    // Goes one place beyond the row, so that its last pixel has a neighbour to the right as well.
    for (int32_t h = area.left; h <= area.right; ++h) places.push_back(PinnedInto(canvas, warp({v, h})));
    return places;
  };

  std::vector<Place> next = placesOfRow(area.top);
  for (int32_t v = 0; v < area.Height(); ++v) {
    // Hands on the row below, so that the warp is asked once for each place.
    const std::vector<Place> places = std::exchange(next, placesOfRow(area.top + v + 1));
    for (int32_t h = 0; h < area.Width(); ++h) {
      const Place across = places[h + 1] - places[h], down = next[h] - places[h];
      WarpSums sums = {};
      // A norm is a squared length, hence the squared step.
      if (std::max(std::norm(across), std::norm(down)) < kShrinkingStep * kShrinkingStep) {
        AddCubicSample(from, PinnedInto(readable, places[h]), 1, sums);
      } else {
        // The middles of the four quarters of what the pixel covers: steps of 2 each way give
        // offsets of 0.5 each way. Very long steps are cut to an offset of 2 pixels, which with
        // the next pixel for the linear sample stays within the margin.
        for (const Place corner : {across + down, across - down, down - across, -across - down}) {
          const Place offset = corner / std::max(4.0, std::sqrt(std::norm(corner)) / (kWarpMargin - 1));
          AddLinearSample(from, PinnedInto(readable, places[h] + offset), 0.25f, sums);
        }
      }
      // Cubic weights can overshoot, so the sum is clamped before it is rounded.
      for (int plane = 0; plane < to.CountPlanes(); ++plane)
        to[plane][{v, h}] = uint8_t(std::clamp(sums[plane], 0.0f, 255.0f) + 0.5f);
    }
  }
}

Effect ShiftingWarp(const Warp& warp, double reach, const LongRect& canvas) {
  return {[=](const Block& from, Block& to) { RunWarp(warp, from, to, canvas); },
          Reaching(int32_t(reach) + 2 * kWarpMargin)};
}

Effect SmoothWarp(const Warp& warp, const LongRect& canvas) {
  // From a grid of places, with room for what may lie between two of them.
  const auto sourceFor = [=](const LongRect& rect) {
    constexpr int32_t kSteps = 48;
    const auto placeAt = [&](int32_t row, int32_t column) {
      return PinnedInto(canvas, warp(rect.TopLeft() + LongPoint{rect.Height() * row / kSteps,
                                                                rect.Width() * column / kSteps}));
    };
    // Begins at a place the warp really gives, as the union can only grow.
    LongRect source = LongRect::At(PixelAtOrBefore(placeAt(0, 0)), {1, 1});
    for (int32_t row = 0; row <= kSteps; ++row) {
      for (int32_t column = 0; column <= kSteps; ++column) {
        const Place place = placeAt(row, column);
        // As far as the next places below and to the right, since the source may wander that much
        // between grid points.
        const auto room =
            int32_t(std::abs(placeAt(row + 1, column) - place) + std::abs(placeAt(row, column + 1) - place));
        source = source.Union(LongRect::At(PixelAtOrBefore(place), {1, 1}).InsetByPoint({-room, -room}));
      }
    }
    // The margin is added after the cut, so that samples at the edge of the canvas still find
    // pixels around them.
    return source.Intersect(canvas).InsetByPoint({-2 * kWarpMargin, -2 * kWarpMargin});
  };
  return {[=](const Block& from, Block& to) { RunWarp(warp, from, to, canvas); }, sourceFor};
}
