/*
 * Checks the filters against plain recomputation, against the bell curve and against fixed rows.
 * Filtered runs a kernel on a block made from a PixelRule, which gives a pixel's value from its
 * place, and the result is compared with another rule or a short row. Later tests go through whole
 * channels, where cuts, edges and runs in place matter, and the last ones call the direction and
 * noise routines directly.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <numeric>
#include <random>

#include "pixels/flat_buffer.h"
#include "pixels/neighbourhood/blur.h"
#include "pixels/neighbourhood/mask_filters.h"
#include "pixels/neighbourhood/rows/blur_rows.h"
#include "pixels/neighbourhood/rows/direction_rows.h"
#include "pixels/testing/test_block.h"

namespace {

using testing::ElementsAre;

// The identity table, so that the edge kernels work with the bare strength of the edge.
MapTable Unchanged() {
  MapTable table;
  std::iota(table.begin(), table.end(), 0);
  return table;
}

// The kernel on a block that has all its margins.
TestBlock Filtered(const Kernel& kernel, const PixelRule& rule, LongPoint size) {
  const LongRect needed = SourceRectFor(LongRect::OfSize(size), kernel);
  // The block begins at the corner of `needed`, so the shift lets the rule see the destination's
  // coordinates, which are negative in the upper and left margins.
  const TestBlock from(needed.Size(), [&](LongPoint at) { return rule(at + needed.TopLeft()); });
  // A sample that the kernel fails to write keeps its 7 and does not match, unless 7 is expected
  // there.
  TestBlock to(size, Everywhere(7), Layout::kPaddedRows);
  RunNeighbourhoodFilter({from.Samples(), needed}, to.Samples(), LongRect::OfSize(size), kernel);
  return to;
}

std::vector<int> SamplesIn(const LongRect& rect, const PixelRule& rule) {
  std::vector<int> samples;
  for (int v = rect.top; v < rect.bottom; ++v) {
    for (int h = rect.left; h < rect.right; ++h) samples.push_back(rule({v, h}));
  }
  return samples;
}

LongRect SquareAround(LongPoint at, int radius) {
  // A negative inset grows the single pixel to 2 * radius + 1 on a side.
  return LongRect::At(at, {1, 1}).InsetByPoint({-radius, -radius});
}

TEST(NeighbourhoodTest, RanksAreThoseOfTheSortedSquare) {
  // The cast can wrap in the margins, so squares near the ends of a row also meet a sudden jump.
  const PixelRule ramp = [](LongPoint at) { return static_cast<uint8_t>(at.h * 5 + Noise(2)(at) / 8); };
  for (const int radius : {0, 1, 2, 3, 6, 128}) {
    // At 128 the square holds 257 * 257 = 66049 samples, more than 16 bits can count. Two pixels
    // then do, as every expected value needs a pass over the whole square.
    const LongPoint size = radius > 100 ? LongPoint{1, 2} : LongPoint{4, 45};
    for (const PixelRule& rule : {Noise(1), ramp}) {
      const auto rank = [&](double share) {
        return [&, share](LongPoint at) {
          std::vector<int> samples = SamplesIn(SquareAround(at, radius), rule);
          // The count is odd, so a share of 0.5 falls on the exact middle, such as index 4 of 9; 0
          // and 1 give the smallest and the largest.
          const auto wanted = samples.begin() + static_cast<int>(share * (samples.size() - 1));
          std::ranges::nth_element(samples, wanted);
          return static_cast<uint8_t>(*wanted);
        };
      };
      EXPECT_TRUE(Filtered(MedianKernel(radius), rule, size).Shows(rank(0.5))) << radius;
      EXPECT_TRUE(Filtered(MaxMinKernel(radius, Extreme::kMinimum), rule, size).Shows(rank(0))) << radius;
      EXPECT_TRUE(Filtered(MaxMinKernel(radius, Extreme::kMaximum), rule, size).Shows(rank(1))) << radius;
    }
  }
}

// The expected value repeats the fixed-point division instead of rounding exactly: nine samples
// that add up to 14 give (14 + 4) * 932067 >> 23 = 1, though 14 / 9 is nearer to 2. The 3 by 3 and
// 5 by 5 boxes have a routine of their own that must agree with this, and boxes one column wide
// skip the running sums along the row.
TEST(NeighbourhoodTest, BoxMeansMultiplyByATruncatedReciprocal) {
  const LongPoint size{5, 75};
  for (const LongPoint box :
       {LongPoint{1, 1}, {3, 3}, {5, 5}, {7, 7}, {21, 21}, {1, 300}, {300, 1}, {1, 2}}) {
    // A box starts at its pixel, so the source needs box - 1 more rows and columns, all of them
    // below and to the right.
    const TestBlock from(size + box - LongPoint{1, 1}, Noise(3));
    TestBlock to(size, Everywhere(0), Layout::kPaddedRows);
    rows::BoxMean(from.Samples(), to.Samples(), size, box);
    EXPECT_TRUE(to.Shows([&](LongPoint at) {
      const std::vector<int> samples = SamplesIn(LongRect::At(at, box), Noise(3));
      const int area = box.v * box.h;
      return static_cast<uint8_t>(
          std::accumulate(samples.begin(), samples.end(), area / 2) * (0x800000 / area) >> 23);
    })) << box.v
        << " by " << box.h;
  }
}

TEST(NeighbourhoodTest, SmallBlursWeighRowsAndThenColumns) {
  EXPECT_THAT(ComputeGaussianKernel(0), ElementsAre(255));
  EXPECT_THAT(ComputeGaussianKernel(kFixedOne), ElementsAre(2, 18, 59, 97, 59, 18, 2));
  const std::vector<uint8_t> weights = ComputeGaussianKernel(kDirectKernelLimit);
  const auto convolved = [&](const PixelRule& rule, LongPoint step) -> PixelRule {
    return [=](LongPoint at) {
      // A little over half of 1 << 23, so that the final shift rounds instead of truncating.
      int64_t sum = 0x404040;
      for (int k = 0, half = weights.size() / 2; k <= 2 * half; ++k) {
        sum += (int64_t{weights[k]} << 23) / 255 *
               rule(at + LongPoint{(k - half) * step.v, (k - half) * step.h});
      }
      return static_cast<uint8_t>(sum >> 23);
    };
  };
  // The inner convolution runs along the rows and rounds to bytes before the outer one runs down
  // the columns, so swapping them could change the result.
  EXPECT_TRUE(Filtered(GaussianKernel({kDirectKernelLimit}), Noise(4), {6, 70})
                  .Shows(convolved(convolved(Noise(4), {0, 1}), {1, 0})));
}

// A box of radius r is 2r + 1 wide and has a variance of r(r + 1) / 3. Radii of 10, 9, 9, 2, 1 and
// 1 thus give (110 + 90 + 90 + 6 + 2 + 2) / 3 = 100, the square of 10, and they add up to the
// reach of 32. The five-pass plan also comes to 100.
TEST(NeighbourhoodTest, BoxesAddUpToTheVariance) {
  EXPECT_THAT(PlanBoxPasses({kFixedOne / 2}), ElementsAre());
  EXPECT_THAT(PlanBoxPasses({IntToFixed(10)}), ElementsAre(10, 9, 9, 2, 1, 1));
  EXPECT_THAT(PlanBoxPasses({IntToFixed(10), BoxPasses::kFive}), ElementsAre(8, 7, 7, 7, 7, 1, 1));
  EXPECT_EQ(BlurReach({IntToFixed(10)}), 32);
}

TEST(NeighbourhoodTest, BlurredEdgeFollowsTheBellCurveAndSolidStaysSolid) {
  for (const int radius : {1, 3, 10, 67, 72, 100}) {
    const Kernel kernel = GaussianKernel({IntToFixed(radius)});
    const int reach = kernel.reach.h;
    // The first pixel of the row reads columns up to `reach` and sees only 0; the last, at 2 *
    // reach + 1, starts reading at reach + 1 and sees only 255. Both must come out exact.
    const PixelRule edge = [reach](LongPoint at) -> uint8_t { return at.h > reach ? 255 : 0; };
    const std::vector<uint8_t> row = Filtered(kernel, edge, {1, 2 * reach + 2}).FirstRow();
    EXPECT_EQ(row.front(), 0);
    EXPECT_EQ(row.back(), 255) << radius;
    // The edge lies halfway between `reach` and reach + 1, and the radius acts as the standard
    // deviation of the curve.
    for (int h = 0; h < std::ssize(row); ++h) {
      ASSERT_NEAR(row[h], 127.5 * std::erfc((reach + 0.5 - h) / radius / std::sqrt(2)), 6) << radius;
    }
  }
}

// Each row shows pixels 0 to 3 around a step between pixels 1 and 2. The mosaic has cells from
// columns -2 and 1, and its bounds end at column 3: the first cell counts column 0 alone and gives
// 100, the next counts columns 1 and 2 and gives 120, and column 3 keeps its 140. Blurring down
// the columns changes nothing, as all rows are equal.
TEST(NeighbourhoodTest, KernelsOnAStep) {
  const PixelRule step = [](LongPoint at) -> uint8_t { return at.h < 2 ? 100 : 140; };
  const struct {
    const char* name;
    Kernel kernel;
    std::vector<uint8_t> row;
  } cases[] = {
      {"cross blur", Kernel3x3(rows::BlurCross), {100, 105, 135, 140}},
      {"weighted blur", Kernel3x3(rows::Blur3x3Weighted), {100, 111, 129, 140}},
      {"mean", Kernel3x3(rows::Mean3x3), {100, 113, 127, 140}},
      {"cross sharpen", Kernel3x3(rows::SharpenCross), {100, 90, 150, 140}},
      {"sharpen", Kernel3x3(rows::Sharpen3x3), {100, 70, 170, 140}},
      {"edges", EdgeMagnitudeKernel(Unchanged()), {0, 160, 160, 0}},
      {"upper contour", ContourKernel({.upperLevel = 140}), {0, 0, 255, 0}},
      {"lower contour", ContourKernel({.lowerLevel = 100, .background = 9, .mark = 1}), {9, 1, 9, 9}},
      {"custom", CustomKernel({{{{0, 1}, 1}, {{0, -1}, -1}}, -2, 128}), {128, 108, 108, 128}},
      {"custom with an odd sum", CustomKernel({{{{0, 0}, 1}}, -8, 128}), {116, 116, 111, 111}},
      {"smooth unless edge", SmoothUnlessEdgeKernel(Unchanged()), {100, 104, 136, 140}},
      {"sharpen unless edge", SharpenUnlessEdgeKernel(Unchanged()), {100, 96, 144, 140}},
      {"smoothest", SmoothestNeighbourKernel(), {100, 100, 140, 140}},
      {"motion across", MotionBlurKernel(-3, Orientation::kHorizontal), {100, 110, 120, 130}},
      {"motion down", MotionBlurKernel(3, Orientation::kVertical), {100, 100, 140, 140}},
      {"mosaic", MosaicKernel({2, 3}, {0, -2}, {0, 0, 9, 3}), {100, 120, 120, 140}},
      {"high pass", HighPassKernel({kFixedOne}), {125, 116, 140, 131}},
      {"unsharp", UnsharpMaskKernel({kFixedOne}, {200, 6}), {100, 82, 158, 140}},
  };
  for (const auto& [name, kernel, row] : cases)
    EXPECT_EQ(Filtered(kernel, step, {1, 4}).FirstRow(), row) << name;
}

// One block filtered in a single run is the reference for a channel filtered in two parts that
// meet at row 33. The rectangle extends 9 pixels beyond the bounds on each side, so pixels whose
// own place lies outside the source are compared too.
TEST(NeighbourhoodTest, ChannelsAndBlocksAgreeHoweverTheyAreCut) {
  const LongRect bounds{-20, 10, 290, 740};
  const LongRect wider = bounds.InsetByPoint({-9, -9});
  const PixelBufferRef source = NewBufferOf(bounds, [](LongPoint at) {
    return Noise(5)({at.v / 40, at.h / 3});
  });
  TFlatPixelBuffer flat(bounds);
  flat.LoadFrom(*source);

  // Without a value the outermost pixels repeat; with 200 they are surrounded by that constant.
  for (const std::optional<uint8_t> edge : {std::optional<uint8_t>(), {200}}) {
    for (const int radius : {1, 5, 90}) {
      const Blur blur{IntToFixed(radius)};
      TestBlock expected(wider.Size(), Everywhere(0), Layout::kEveryThirdByte);
      RunNeighbourhoodFilter({flat.Pixels(), bounds, edge}, expected.Samples(), wider,
                             UnsharpMaskKernel(blur, {50}));

      const PixelBufferRef result = NewPixelBuffer(wider);
      UnsharpMask({*source, edge}, *result, {wider.top, wider.left, 33, wider.right}, blur, {50});
      UnsharpMask({*source, edge}, *result, {33, wider.left, wider.bottom, wider.right}, blur, {50});
      EXPECT_TRUE(Shows(*result, [&](LongPoint at) { return expected.Samples()[at - wider.TopLeft()]; }))
          << radius;
    }
  }
}

// Source and destination are the same buffer, so a filter that read its own results would move the
// edge by more than the radius. With 255 beyond the bounds nothing changes. With 0 there,
// contracting by 3 leaves 3 to 1021, and expanding by 2 brings that back to 1 to 1023.
TEST(NeighbourhoodTest, MasksAreFilteredInPlaceAndStayUniform) {
  const PixelBufferRef mask = NewConstantPixelBuffer({0, 0, 1024, 1024}, 8, 255);
  ContractMask({*mask, 255}, *mask, mask->Bounds(), 3);
  EXPECT_TRUE(mask->IsFilledWith(255));

  ContractMask({*mask, 0}, *mask, mask->Bounds(), 3);
  EXPECT_EQ(mask->GetContentBounds(0), (LongRect{3, 3, 1021, 1021}));
  EXPECT_EQ(mask->GetFillValue({256, 256, 768, 768}), 255);
  ExpandMask({*mask, 0}, *mask, mask->Bounds(), 2);
  EXPECT_EQ(mask->GetContentBounds(0), (LongRect{1, 1, 1023, 1023}));
}

// The pixels under the codes are 11, 12 and 13. Code 0 names the upper left neighbour of 11, which
// is 0; code 8 names the lower right one of 12, which is 23; 9 names none and stays. Darkening
// keeps 12 over 23, and lightening keeps 11 over 0.
TEST(NeighbourhoodTest, CodesPickNeighbours) {
  const TestBlock from({3, 5}, [](LongPoint at) { return static_cast<uint8_t>(10 * at.v + at.h); });
  const auto picked = [&](auto routine) {
    // Made anew for each routine, since the codes are overwritten by the result.
    TestBlock codes({0, 8, 9});
    routine(from.Samples().From({1, 1}), codes.Samples(), {1, 3});
    return codes.FirstRow();
  };
  EXPECT_THAT(picked(rows::CopyFromCode), ElementsAre(0, 23, 9));
  EXPECT_THAT(picked(rows::DarkenFromCode), ElementsAre(0, 12, 9));
  EXPECT_THAT(picked(rows::LightenFromCode), ElementsAre(11, 23, 9));

  TestBlock codes({2, 2}, Everywhere(0), Layout::kPaddedRows);
  // The two rows start at 2 and 1 in the same four bytes and overlap: 2, 3 and then 1, 2.
  rows::CopyRowsAtOffsets(std::vector<uint8_t>{0, 1, 2, 3}, std::vector{2, 1}, codes.Samples(), codes.Size());
  EXPECT_TRUE(codes.Shows([](LongPoint at) { return static_cast<uint8_t>(2 - at.v + at.h); }));
}

TEST(NeighbourhoodTest, NoiseHasItsSpread) {
  std::mt19937 generator(1);
  const rows::RandomSource random = [&] { return static_cast<uint16_t>(generator()); };
  std::vector<int16_t> noise(4000);
  rows::GaussianNoise(noise, 20, random);
  // Root mean square, which is the standard deviation for noise around 0.
  EXPECT_NEAR(std::sqrt(std::inner_product(noise.begin(), noise.end(), noise.begin(), 0.0) / noise.size()),
              20, 1);
  rows::UniformNoise(noise, 3, random);
  EXPECT_EQ(std::ranges::min(noise), -3);
  EXPECT_EQ(std::ranges::max(noise), 3);

  TestBlock pixels({0, 100, 255});
  // The row starts at entry 1, so the 9 is passed over; -5 and the last 5 run into the limits of a
  // byte.
  rows::AddNoiseRows(pixels.Samples(), pixels.Samples(), {1, 3}, std::vector<int16_t>{9, -5, 5, 5},
                     std::vector{1});
  EXPECT_THAT(pixels.FirstRow(), ElementsAre(0, 105, 255));

  std::vector<uint8_t> codes(200);
  rows::RandomDirectionCodes(codes, random);
  // The middle code 4 must not turn up, while all eight neighbours do.
  EXPECT_THAT(std::set(codes.begin(), codes.end()), ElementsAre(0, 1, 2, 3, 5, 6, 7, 8));
  std::vector<int32_t> walk(200);
  rows::RandomWalkValues(walk, 63, 20, random);
  // Looks for two values in a row that are closer than 20 and expects none.
  EXPECT_EQ(std::ranges::adjacent_find(walk, [](int a, int b) { return std::abs(a - b) < 20; }), walk.end());
}

}  // namespace
