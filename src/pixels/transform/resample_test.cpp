/*
 * Checks the scaling from the weights up to whole images. The kernels and maps are compared with
 * numbers worked out by hand, and ResampleChannel with Resampled, which computes one pixel at a
 * time from the same maps and weights. The last two tests cover one-bit and 16-bit channels, for
 * which other paths are taken.
 */
#include "pixels/transform/resample.h"

#include <gmock/gmock.h>

#include <numeric>
#include <vector>

#include "pixels/testing/test_pixels.h"
#include "pixels/transform/kernels.h"
#include "pixels/transform/resample_map.h"

namespace {

using enum Interpolation;
using testing::ElementsAre;
using testing::ElementsAreArray;

// The weights lie phase after phase, Taps() of them for each.
std::span<const int16_t> WeightsAt(rows::Filter kernel, int phase) {
  return kernel.weights.subspan(phase * kernel.Taps(), kernel.Taps());
}

TEST(Kernels, HaveTheirWeights) {
  // Ratios such as 0.917 and 0.916 stand on either side of a limit, and the number of weights or
  // their values show which kernel was taken. For the linear one at phase 8, the distances 0.25
  // and 0.75 give 0.75 * 16384 = 12288 and 4096.
  const struct {
    rows::Filter kernel;
    int phase;
    std::vector<int16_t> weights;
  } cases[] = {
      {*InterpolationKernel(kLinear), 8, {12288, 4096}},
      {*InterpolationKernel(kCubic), 0, {0, 16384, 0, 0}},
      {CubicKernelForRatio(2), 1, {-360, 16349, 407, -12}},
      {CubicKernelForRatio(1), 8, {-1728, 14400, 4288, -576}},
      {CubicKernelForRatio(0.917), 16, {-1536, 9728, 9728, -1536}},
      {CubicKernelForRatio(0.916), 0, {-706, 2077, 13642, 2077, -706, 0}},
      {CubicKernelForRatio(0.771), 16, {0, -1489, 9681, 9681, -1489, 0}},
      {CubicKernelForRatio(0.77), 0, {-1229, 3655, 11532, 3655, -1229, 0}},
      {CubicKernelForRatio(0.648), 16, {-362, -468, 9022, 9022, -468, -362}},
      {CubicKernelForRatio(0.647), 0, {-266, -903, 4522, 9678, 4522, -903, -266, 0}},
      {CubicKernelForRatio(0.545), 16, {0, -944, 952, 8184, 8184, 952, -944, 0}},
      {CubicKernelForRatio(0.544), 0, {-768, 0, 4864, 8192, 4864, 0, -768, 0}},
      {CubicKernelForRatio(0.5), 16, {-288, -864, 2144, 7200, 7200, 2144, -864, -288}},
  };
  for (const auto& [kernel, phase, weights] : cases) {
    const auto actual = WeightsAt(kernel, phase);
    EXPECT_THAT(std::vector(actual.begin(), actual.end()), ElementsAreArray(weights));
    // The sum must hold at each phase, not only at the one listed, since rounding leaves a
    // different rest in each.
    for (int other = 0; other < rows::kFilterPhases; ++other) {
      const auto row = WeightsAt(kernel, other);
      EXPECT_EQ(std::accumulate(row.begin(), row.end(), 0), rows::kFullWeight);
    }
  }
}

TEST(ResampleMap, ChoosesItsStages) {
  // The new middles lie at -8, 8, 24 and 40 32nds. Shifting right by 5 rounds down, so -8 becomes
  // position -1 with phase 24.
  const ResampleMap doubled = NewResampleMap(2, 4, kCubic);
  EXPECT_THAT(doubled.positions, ElementsAre(-1, 0, 0, 1));
  EXPECT_THAT(doubled.phases, ElementsAre(24, 8, 24, 8));

  // The boxes end at 10 * 1 / 3 = 3, 10 * 2 / 3 = 6 and 10, so the last one is wider.
  const ResampleMap linearThird = NewResampleMap(10, 3, kLinear);
  EXPECT_THAT(linearThird.boxWidths, ElementsAre(3, 3, 4));
  EXPECT_FALSE(linearThird.kernel);

  // 9 / (2 * 3) is 1, so no boxes are made, and the ratio of 0.333 takes the kernel with 12 taps.
  const ResampleMap cubicThird = NewResampleMap(9, 3, kCubic);
  EXPECT_THAT(cubicThird.boxWidths, ElementsAre());
  EXPECT_EQ(cubicThird.kernel->Taps(), 12);

  // 15 / (2 * 3) gives boxes of 2, and the odd pixel makes an eighth box. Positions count boxes:
  // 24, 104 and 184 32nds are 0, 3 and 5 with phases 24, 8 and 24.
  const ResampleMap cubicFifth = NewResampleMap(15, 3, kCubic);
  EXPECT_THAT(cubicFifth.boxWidths, ElementsAre(2, 2, 2, 2, 2, 2, 2, 1));
  EXPECT_THAT(cubicFifth.positions, ElementsAre(0, 3, 5));
  EXPECT_THAT(cubicFifth.phases, ElementsAre(24, 8, 24));

  // Exactly half is not yet a strong reduction, so the kernel works alone. A single new pixel is
  // the average of everything, even for cubic.
  EXPECT_THAT(NewResampleMap(8, 4, kCubic).boxWidths, ElementsAre());
  EXPECT_THAT(NewResampleMap(2, 1, kCubic).boxWidths, ElementsAre(2));
  EXPECT_THAT(NewResampleMap(7, 1, kNearest).positions, ElementsAre(3));
  EXPECT_THAT(NewResampleMap(1, 3, kCubic).positions, ElementsAre(0, 0, 0));
}

// One pixel, the slow way. `read` counts from the start of the source line, and may go beyond its ends.
template <typename Read>
uint8_t Resampled(const ResampleMap& map, int index, Read read) {
  if (map.PicksPixels()) return read(map.positions[index]);
  const auto averaged = [&](int box) -> int {
    if (map.boxWidths.empty()) return read(box);
    // Beyond the ends the outermost average repeats, as in the margin rows of ResampleColumns.
    // Without boxes, `read` itself decides what lies there.
    box = std::clamp<int>(box, 0, std::ssize(map.boxWidths) - 1);
    const int first = std::accumulate(map.boxWidths.begin(), map.boxWidths.begin() + box, 0);
    // Half the width makes the division round to the nearest number.
    int sum = map.boxWidths[box] / 2;
    for (int i = 0; i < map.boxWidths[box]; ++i) sum += read(first + i);
    return sum / map.boxWidths[box];
  };
  if (!map.kernel) return averaged(index);
  // Weights add up to 16384, and times 4 to 65536, which the shift by 16 takes out again; 0x8000
  // is the half for rounding.
  int sum = 0x8000;
  int place = map.positions[index] - map.kernel->Taps() / 2 + 1;
  for (const int weight : WeightsAt(*map.kernel, map.phases[index])) sum += 4 * weight * averaged(place++);
  // Negative weights can push the sum below 0 or above 255 next to strong edges.
  return std::clamp(sum >> 16, 0, 255);
}

TEST(Resample, AgreesWithThePlainArithmetic) {
  // The rectangle touches the top of the buffer, whose edge repeats there; on its other sides lie pixels.
  const LongRect bounds{-5, 0, 330, 450};
  const LongRect from = LongRect::At({-5, 9}, {300, 400});
  // Rows above -5 show row -5, just as the buffer's edge repeats.
  const PixelRule noise = [](LongPoint at) { return Noise(4)({std::max(at.v, -5), at.h}); };
  const PixelBufferRef source = NewBufferOf(bounds, noise);

  for (const Interpolation interpolation : {kNearest, kLinear, kCubic}) {
    // In turn: a plain copy, the width alone, the height alone, a single pixel, and two sizes that
    // change both axes. For cubic, 300 to 40 rows takes boxes of 3, and 400 to 90 columns boxes of
    // 2.
    for (const LongPoint size : {LongPoint{300, 400}, {300, 530}, {170, 400}, {1, 1}, {40, 330}, {420, 90}}) {
      const LongRect to = LongRect::At({20, 30}, size);
      // A frame of 2 pixels with the value 7 surrounds `to`, so that writes outside it are
      // noticed.
      const PixelBufferRef result = NewConstantPixelBuffer(to.InsetByPoint({-2, -2}), 8, 7);
      ResampleChannel(*source, *result, from, to, interpolation);

      const ResampleMap down = NewResampleMap(from.Height(), size.v, interpolation);
      const ResampleMap across = NewResampleMap(from.Width(), size.h, interpolation);
      const bool twoPasses = size.v != from.Height() && size.h != from.Width();
      const auto pixel = [&](int v, int h) { return noise(from.TopLeft() + LongPoint{v, h}); };
      const auto inside = [&](int place, int length) {
        // The second pass sees only the halfway image, whose edges repeat. A single pass reads the
        // real neighbours.
        return twoPasses ? std::clamp(place, 0, length - 1) : place;
      };
      EXPECT_TRUE(
          Shows(*result,
                [&](LongPoint at) -> uint8_t {
                  if (!to.ContainsPoint(at)) return 7;
                  at -= to.TopLeft();
                  // The same choice as in SizeBetweenPasses. The inner call is the first pass, and
                  // the order matters because each pass rounds and clamps to a byte.
                  if (from.Width() * size.v < size.h * from.Height()) {
                    return Resampled(across, at.h, [&](int h) {
                      return Resampled(down, at.v, [&](int v) { return pixel(v, inside(h, from.Width())); });
                    });
                  }
                  return Resampled(down, at.v, [&](int v) {
                    return Resampled(across, at.h, [&](int h) { return pixel(inside(v, from.Height()), h); });
                  });
                }))
          << "method " << static_cast<int>(interpolation) << " to " << size.v << " by " << size.h;
    }
  }
}

TEST(Resample, PicksTheNearestOfOneBitPixels) {
  const PixelRule bits = [](LongPoint at) -> uint8_t { return (Noise(5)(at) & 1) * 255; };
  const PixelBufferRef source = NewBufferOf({0, 0, 500, 1200}, bits, 1);
  const PixelBufferRef result = NewPixelBuffer({0, 0, 1000, 2400}, 1);
  // Cubic is asked for, yet one-bit pixels are picked: doubled, each source pixel fills two rows
  // and two columns, hence the halves below.
  ResampleChannel(*source, *result, source->Bounds(), result->Bounds(), kCubic);
  EXPECT_TRUE(Shows(*result, [&](LongPoint at) { return bits({at.v / 2, at.h / 2}); }));
}

TEST(ResampleDepthTest, SixteenBitChannelsScaleAsEightBitOnes) {
  const LongRect from{0, 0, 30, 40};
  const LongRect to{0, 0, 11, 50};
  for (const Interpolation interpolation : {Interpolation::kNearest, Interpolation::kCubic}) {
    const PixelBufferRef expected = NewPixelBuffer(to);
    ResampleChannel(*NewBufferOf(from, Noise(1)), *expected, from, to, interpolation);
    // Depth 8 is narrowed on the way. Depth 16 goes through bytes and back for cubic, but is
    // picked directly for nearest; all must match the 8-bit result.
    for (const int depth : {8, 16}) {
      const PixelBufferRef result = NewPixelBuffer(to, depth);
      ResampleChannel(*NewBufferOf(from, Noise(1), 16), *result, from, to, interpolation);
      EXPECT_TRUE(Shows(*result, [&](LongPoint at) { return expected->GetPixel(at); })) << depth;
    }
  }
}

}  // namespace
