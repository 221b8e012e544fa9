/*
 * Computes one row of a streak pass. FindPlaces turns a row's source positions into whole 16ths of
 * a pixel, once for each direction, and MeansOfTwoPlaces uses them to pick pixels and weights,
 * interpolate at two places and store the mean.
 */
#include "filters/blur/rows/streak_rows.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "pixels/rows/plane.h"

namespace rows {
namespace {

constexpr int kSteps = 16;
// Numbers of this size are multiples of a step.
constexpr double kWholeSteps = 0x1.8p52 / kSteps;

// Two pixels that lie side by side.
using Bytes [[gnu::vector_size(8)]] = uint8_t;
using Words [[gnu::vector_size(16)]] = uint16_t;

struct alignas(Words) Weights {
  uint16_t top[8];
  uint16_t bottom[8];
};

// For each place between four pixels; together 256.
constexpr std::array<Weights, kSteps* kSteps> kWeights = [] {
  // Lanes 0 to 3 belong to the left pixel, 4 to 7 to the right. At 4 down and 8 across the weights
  // are 96 and 96 above, 32 and 32 below.
  std::array<Weights, kSteps* kSteps> weights = {};
  for (int place = 0; place < kSteps * kSteps; ++place) {
    const int down = place / kSteps, across = place % kSteps;
    for (int lane = 0; lane < 8; ++lane) {
      const int share = lane < 4 ? kSteps - across : across;
      weights[place].top[lane] = uint16_t((kSteps - down) * share);
      weights[place].bottom[lane] = uint16_t(down * share);
    }
  }
  return weights;
}();

template <typename Vector>
[[gnu::always_inline]] inline Vector Load(const void* from) {
  Vector vector;
  std::memcpy(&vector, from, sizeof vector);
  return vector;
}

[[gnu::always_inline]] inline Words Weighted(PixelPlane from, int32_t down, int32_t across) {
  // Neither place may be negative, since / and % round towards 0. A place of 37 is pixel 2 and 5
  // 16ths. The next pixel and the row below are read even at weight 0, so the buffer must hold
  // them.
  const uint32_t* pixel = from.Row(down / kSteps) + across / kSteps;
  const Weights& weights = kWeights[down % kSteps * kSteps + across % kSteps];
  const auto pair = [](const uint32_t* at) { return __builtin_convertvector(Load<Bytes>(at), Words); };
  return pair(pixel) * Load<Words>(weights.top) + pair(pixel + from.rowStep) * Load<Words>(weights.bottom);
}

}  // namespace

ROW_ROUTINE void FindPlaces(const PlacesAlongRow& places, int32_t start, std::vector<int32_t>& to) {
  const PlacesAlongRow along = places;
  int32_t* const out = to.data();
  const int count = int(to.size());
  for (int i = 0; i < count; ++i) {
    // Adding and subtracting kWholeSteps rounds to the nearest 16th: 7.3 becomes 7.3125, and with
    // a start of 5 the result is 37.
    const double place =
        std::min(std::max((along.first + i) * along.factor + along.offset, along.least), along.most);
    // Rounded before `start` comes in, so that the result does not depend on it.
    out[i] = int32_t((place + kWholeSteps - kWholeSteps - start) * kSteps);
  }
}

ROW_ROUTINE void MeansOfTwoPlaces(PixelPlane from, const std::array<PlacesOfRow, 2>& places, uint32_t* to) {
  const size_t count = places[0].down.size();
  for (size_t i = 0; i < count; ++i) {
    const Words first = Weighted(from, places[0].down[i], places[0].across[i]);
    const Words second = Weighted(from, places[1].down[i], places[1].across[i]);
    // Adds left to right, which leaves the first place in lanes 0 to 3 and the second in 4 to 7.
    // Each is at most 255 * 256, which just fits 16 bits.
    const Words both = __builtin_shufflevector(first, second, 0, 1, 2, 3, 8, 9, 10, 11) +
                       __builtin_shufflevector(first, second, 4, 5, 6, 7, 12, 13, 14, 15);
    // Halved before adding, or the sum of both places could overflow. On the scale of 256, a mean
    // of 640 is level 2.5 and goes to 2, while 896 is 3.5 and goes to 4.
    const Words halves = both >> 1;
    const Words mean = halves + __builtin_shufflevector(halves, halves, 4, 5, 6, 7, 0, 1, 2, 3);
    // Halves go to the even level, or every pass would lighten the photo.
    const Bytes levels = __builtin_convertvector((mean + 127 + (mean >> 8 & 1)) >> 8, Bytes);
    std::memcpy(to + i, &levels, sizeof *to);
  }
}

}  // namespace rows
