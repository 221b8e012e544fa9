/*
 * Builds tables of whole-number filter weights at compile time and chooses one for an
 * interpolation or a reduction. MakeWeights samples a shape at the taps of each phase, and
 * Normalized turns these samples into weights with an exact sum. At run time only the choice is
 * left.
 */
#include "pixels/transform/kernels.h"

#include <algorithm>
#include <array>
#include <numeric>

namespace {

using rows::kFilterPhases;
using rows::kFullWeight;

// Two taps lie phase / 32 and 1 - phase / 32 away, so the result never falls below 0 and needs no
// cut-off.
constexpr double Triangle(double distance) {
  return 1 - distance;
}

// Keys' cubic convolution.
constexpr double Cubic(double distance) {
  constexpr double kSharpness = -0.75;
  if (distance >= 2) return 0;
  if (distance >= 1) return kSharpness * (distance - 1) * (distance - 2) * (distance - 2);
  return ((kSharpness + 2) * distance - (kSharpness + 3)) * distance * distance + 1;
}

// Scales to whole numbers; the largest takes up what rounding leaves over.
template <size_t kTaps>
constexpr std::array<int16_t, kTaps> Normalized(const std::array<double, kTaps>& exact) {
  const double sum = std::accumulate(exact.begin(), exact.end(), 0.0);
  std::array<int16_t, kTaps> weights = {};
  for (size_t tap = 0; tap < kTaps; ++tap) {
    // The cast cuts towards zero, so the half is added away from zero: -360.4 becomes -360, and
    // -11.6 becomes -12.
    weights[tap] = static_cast<int16_t>(exact[tap] / sum * kFullWeight + (exact[tap] < 0 ? -0.5 : 0.5));
  }
  *std::ranges::max_element(weights) += kFullWeight - std::accumulate(weights.begin(), weights.end(), 0);
  return weights;
}

template <int kTaps>
constexpr auto MakeWeights(double (*shape)(double distance), double scale = 1) {
  std::array<int16_t, kTaps* kFilterPhases> weights = {};
  for (int phase = 0; phase < kFilterPhases; ++phase) {
    std::array<double, kTaps> exact = {};
    for (int tap = 0; tap < kTaps; ++tap) {
      // Tap kTaps / 2 - 1 stands on the start position, and the phase moves the centre on from
      // there. At phase 8, four taps lie at -1.25, -0.25, 0.75 and 1.75.
      const double offset = tap - (kTaps / 2 - 1) - static_cast<double>(phase) / kFilterPhases;
      exact[tap] = shape(scale * std::max(offset, -offset));
    }
    std::ranges::copy(Normalized(exact), weights.begin() + phase * kTaps);
  }
  return weights;
}

constexpr auto kLinear = MakeWeights<2>(Triangle);
constexpr auto kCubic = MakeWeights<4>(Cubic);
// Each is wider than the one before by the fourth root of 2.
constexpr auto kReduce1 = MakeWeights<6>(Cubic, 0.8408964152537145);
// The scale stretches the cubic's reach of 2 to 2 / 0.707 = 2.83 pixels on either side, which 6
// taps cover.
constexpr auto kReduce2 = MakeWeights<6>(Cubic, 0.7071067811865476);
constexpr auto kReduce3 = MakeWeights<8>(Cubic, 0.5946035575013605);
constexpr auto kReduce4 = MakeWeights<8>(Cubic, 0.5);
constexpr auto kReduce5 = MakeWeights<10>(Cubic, 0.42044820762685725);
constexpr auto kReduce6 = MakeWeights<12>(Cubic, 0.3535533905932738);
constexpr auto kReduce7 = MakeWeights<14>(Cubic, 0.29730177875068026);
constexpr auto kReduce8 = MakeWeights<16>(Cubic, 0.25);

}  // namespace

std::optional<rows::Filter> InterpolationKernel(Interpolation interpolation) {
  if (interpolation == Interpolation::kNearest) return std::nullopt;
  return interpolation == Interpolation::kLinear ? rows::Filter{kLinear} : rows::Filter{kCubic};
}

rows::Filter CubicKernelForRatio(double ratio) {
  // The geometric means of neighbouring scales.
  if (ratio >= 0.917) return {kCubic};
  if (ratio >= 0.771) return {kReduce1};
  if (ratio >= 0.648) return {kReduce2};
  if (ratio >= 0.545) return {kReduce3};
  if (ratio >= 0.459) return {kReduce4};
  if (ratio >= 0.386) return {kReduce5};
  if (ratio >= 0.324) return {kReduce6};
  if (ratio >= 0.273) return {kReduce7};
  // Nothing is wider than this. NewResampleMap averages boxes before stronger reductions, which
  // keeps its ratio above a quarter.
  return {kReduce8};
}
