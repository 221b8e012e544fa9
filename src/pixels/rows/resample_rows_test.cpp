/*
 * Checks the resampling routines against values worked out by hand or by a slower twin. Filtered
 * repeats the filter arithmetic at another scale, and the mapping tests work out positions by
 * direct division instead of walking. Source blocks follow a rule from position to value, so an
 * expected sample can be computed without reading the block. Destinations hold known values
 * beforehand, which shows where nothing was written. Several sizes exceed the blocks, strips and
 * batches inside the routines, so their seams are covered too.
 */
#include "pixels/rows/resample_rows.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>

#include "pixels/testing/test_block.h"

namespace rows {
namespace {

using testing::Each;
using testing::ElementsAre;

// Weights of both signs, wild enough to leave 0 to 255 at both ends.
std::vector<int16_t> WildWeights(int taps) {
  std::vector<int16_t> weights;
  for (int i = 0; i < kFilterPhases * taps; ++i) weights.push_back((Noise(9)({0, i}) - 90) * 400 / taps);
  return weights;
}

// The filter written a second way. All is 4 times larger, so half a unit is 0x8000 and the shift
// is 16; that equals adding 8192 and shifting by 14, and results must match exactly.
uint8_t Filtered(Filter filter, int start, int phase, const std::function<int(int)>& sample) {
  const int taps = filter.Taps();
  int64_t sum = 0x8000;
  for (int tap = 0; tap < taps; ++tap)
    sum += 4 * sample(start - taps / 2 + 1 + tap) * filter.weights[phase * taps + tap];
  return static_cast<uint8_t>(std::clamp<int64_t>(sum >> 16, 0, 255));
}

TEST(ResampleRows, NearestGoesThroughTheTables) {
  // Rows run backwards and a column repeats. With the origin {10, 20} taken off, row 11 and column
  // 22 become {1, 2}, whose sample is 102.
  const int32_t rows[] = {11, 10};
  const int32_t columns[] = {22, 20, 20, 29};
  const TestBlock source({2, 10}, [](LongPoint at) { return 100 * at.v + at.h; });
  TestBlock block({2, 4}, Everywhere(0));
  ResampleRowsNearest(source.Samples(), block.Samples(), {{10, 20}, rows, columns});
  EXPECT_THAT(block.FirstRow(), ElementsAre(102, 100, 100, 109));

  // The planes start at bit 3 and bit 6, counted from the top of a byte. Row 11 has columns 22 and
  // 29 set, row 10 only column 20. Each result row crosses into a second byte; the ones around the
  // first and the zeros around the second must survive.
  const uint8_t bits[] = {0b0001'0000, 0, 0b0000'0100, 0b0000'1000};
  uint8_t result[] = {0xFF, 0xFF, 0, 0};
  ResampleBitRowsNearest({bits, 2, 3}, {result, 2, 6}, {{10, 20}, rows, columns});
  EXPECT_THAT(result, ElementsAre(0b1111'1110, 0b0111'1111, 0b0000'0001, 0b1000'0000));
}

TEST(ResampleRows, BoxesAreRoundedMeans) {
  // The runs cover {10, 11, 13}, nothing, {100, 101} and {7}. 34 / 3 rounds to 11 and 201 / 2 to
  // 101; the 99 of the empty run is what the block held before.
  const int32_t runs[] = {3, 0, 2, 1};
  const int samples[] = {10, 11, 13, 100, 101, 7};
  const int means[] = {11, 99, 101, 7};
  const auto result = [&](int along, int across) { return along == 1 ? 99 : means[along] + across % 100; };

  const TestBlock wide({600, 6}, [&](LongPoint at) { return samples[at.h] + at.v % 100; });
  TestBlock narrow({600, 4}, Everywhere(99));
  BoxReduceHorizontal(wide.Samples(), narrow.Samples(), 600, runs);
  EXPECT_TRUE(narrow.Shows([&](LongPoint at) { return result(at.h, at.v); }));

  // The same source turned on its side. 600 columns are more than the 512 that MeanOfRows sums at
  // once, so a second strip is needed.
  TestBlock low({4, 600}, Everywhere(99));
  BoxReduceVertical(wide.Samples().Transposed(), low.Samples(), 600, runs);
  EXPECT_TRUE(low.Shows([&](LongPoint at) { return result(at.v, at.h); }));
}

TEST(ResampleRows, FiltersAgreeWithTheirTwinInBothDirections) {
  constexpr int kMargin = 5;
  // More than the 64 rows of a block in FilterResampleHorizontal, so a shorter one of 19 follows.
  constexpr int kAcross = 83;
  const PixelRule noise = Noise(1);
  // 3 taps have no case in FilterRow and take its general loop.
  for (const int taps : {2, 3, 4, 6, 8}) {
    // In 32nds of a sample. Step 7 packs 300 starts into 66 samples, so a block ends at 256
    // destination columns; step 61 spreads them over about 570, so it ends when the source columns
    // no longer fit.
    for (const int step : {7, 61}) {
      const std::vector<int16_t> weights = WildWeights(taps);
      std::vector<int32_t> starts;
      std::vector<uint8_t> phases;
      // Begins in front of the source: -20 is start -1 and phase 12.
      for (int position = -20; starts.size() < 300; position += step) {
        starts.push_back(position >> 5);
        phases.push_back(position & 31);
      }
      // Just enough behind the last start for 8 taps, which reach from start - 3 to start + 4.
      // More taps need a larger kMargin.
      const int length = starts.back() + 2 * kMargin;
      const auto twin = [&](int i, auto sample) {
        return Filtered({weights}, starts[i] + kMargin, phases[i], sample);
      };

      for (const Layout layout : kLayouts) {
        const TestBlock wide({kAcross, length}, noise, layout);
        TestBlock block({kAcross, 300}, Everywhere(0), layout);
        FilterResampleHorizontal(wide.Samples().From({0, kMargin}), block.Samples(), kAcross,
                                 {starts, phases}, {weights});
        EXPECT_TRUE(block.Shows([&](LongPoint at) {
          return twin(at.h, [&](int h) { return noise({at.v, h}); });
        }));

        const TestBlock tall({length, kAcross}, noise, layout);
        block = TestBlock({300, kAcross}, Everywhere(0), layout);
        FilterResampleVertical(tall.Samples().From({kMargin, 0}), block.Samples(), kAcross, {starts, phases},
                               {weights});
        EXPECT_TRUE(block.Shows([&](LongPoint at) {
          return twin(at.v, [&](int v) { return noise({v, at.h}); });
        }));
      }
    }
  }
}

// One row with exactly the margins that were promised.
class MappedRow : public testing::Test {
protected:
  static constexpr int kLength = 40;
  // More than one batch of 128, so a shorter second batch follows.
  static constexpr int kColumns = 150;

  static int Sample(int index) { return Noise(1)({0, index + kRowMarginBefore}); }
  ConstPlane Source() const { return source.Samples().From({0, kRowMarginBefore}); }

  const TestBlock source{{1, kRowMarginBefore + kLength + kRowMarginAfter}, Noise(1)};
  TestBlock result{{1, kColumns}, Everywhere(0)};
  const std::vector<int16_t> linear = WildWeights(2);
  const std::vector<int16_t> cubic = WildWeights(4);
  // These hold views of the two vectors above. Members are initialised in order of declaration, so
  // they must come after them.
  const std::optional<Filter> filters[3] = {std::nullopt, Filter{linear}, Filter{cubic}};
};

TEST_F(MappedRow, IsShiftedStretchedAndMirrored) {
  // Powers of two, so that doubles hold the positions exactly.
  const ScaledRow cases[] = {{0, 256 * kLength}, {-777, 65536},   {40000, -65536}, {5001, 16384},
                             {-777, 32768},      {30000, -16384}, {INT32_MIN, 1},  {INT32_MAX, 1}};
  // With the last two offsets, positions need more than 64 bits including their fraction, and the
  // whole row shows a single margin sample.
  for (const ScaledRow& row : cases) {
    for (const std::optional<Filter>& filter : filters) {
      ResampleRowsScaled(Source(), kLength, result.Samples(), kColumns, {&row, 1}, filter);
      EXPECT_TRUE(result.Shows([&](LongPoint at) -> int {
        // Offset -777 and extent 65536 put column 0 at 777 * 40 / 65536 = 0.47, index 0 and phase
        // 15. Without a filter, the added 0.5 turns the floor into rounding to the nearest.
        const double position = (256.0 * at.h - row.offset) * kLength / row.extent + (filter ? 0 : 0.5);
        const int index = static_cast<int>(std::clamp<double>(std::floor(position), -3, kLength + 2));
        if (!filter || index == -3 || index == kLength + 2) return Sample(index);
        return Filtered(*filter, index, static_cast<int>((position - index) * 32), Sample);
      })) << row.offset;
    }
  }

  // The formula above would divide by this extent of 0, so it is checked by itself.
  const ScaledRow vanished{100, 0};
  ResampleRowsScaled(Source(), kLength, result.Samples(), kColumns, {&vanished, 1}, filters[2]);
  EXPECT_THAT(result.FirstRow(), Each(Sample(-3)));
}

TEST_F(MappedRow, IsProjected) {
  // In perspective; through a pole; beyond 32 bits.
  const ProjectiveRow cases[] = {{20000, -150000, 3 << 16, 1000 << 16},
                                 {900, 0, -(1 << 16), 70 << 16},
                                 {1, int64_t{1} << 40, 0, 1 << 16}};
  for (const ProjectiveRow& row : cases) {
    for (const std::optional<Filter>& filter : filters) {
      ResampleRowsProjective(Source(), kLength, result.Samples(), kColumns, {&row, 1}, filter);
      EXPECT_TRUE(result.Shows([&](LongPoint at) -> int {
        const int64_t divisor = (row.denominator + at.h * row.denominatorStep) / 65536;
        // Column 70 of the second case has divisor 0; -64 sends it to the next line, as for any
        // pixel without an answer. In the first case column 10 gives 50000 / 1030 = 48, index 1
        // and phase 16.
        const int64_t position = divisor == 0 ? -64 : (row.numerator + at.h * row.numeratorStep) / divisor;
        if (position <= -64 || position > INT32_MAX) return Sample(-2);
        if (position >= 32 * (kLength + 1)) return Sample(kLength + 1);
        return filter ? Filtered(*filter, position >> 5, position & 31, Sample)
                      : Sample((position + 16) >> 5);
      })) << row.numeratorStep;
    }
  }
}

TEST(ResampleRows, SamplesAtFixedPointPositions) {
  using enum Sampling::Method;
  using enum Sampling::Outside;
  const TestBlock source({2, 2}, [](LongPoint at) { return 100 + 100 * at.h - 60 * at.v; });
  const LongRect bounds{7, 5, 9, 7};
  // The left bound is 5. So 0x4FFFF lies just outside, and 0x58080 midway between the samples 100
  // and 200. A wanted 1 is the old value of an unwritten pixel.
  const int32_t positions[] = {0x4FFFF, 0x58080, 0x60080, 0x68000, 0x7FFFFFFF};
  const std::pair<Sampling, std::vector<uint8_t>> cases[] = {
      {{bounds, kInterpolate, kClamp}, {100, 150, 200, 200, 200}},
      {{bounds, kInterpolate, kLeaveUnwritten}, {1, 150, 200, 1, 1}},
      {{bounds, kNearest, kLeaveUnwritten}, {1, 100, 100, 200, 1}}};
  for (const auto& [sampling, wanted] : cases) {
    TestBlock block({1, 5}, Everywhere(1));
    SampleRows(source.Samples(), block.Samples(), block.Size(), positions, sampling);
    EXPECT_EQ(block.FirstRow(), wanted);
  }

  // The first point lies half a sample down and a quarter across: 100 and 40 give 70, 200 and 140
  // give 170, and a quarter of the way between is 95. The second falls exactly on the last sample;
  // the third is above the bounds.
  const LongPoint points[] = {{0x78080, 0x54080}, {0x80080, 0x60080}, {0, 0x50080}};
  TestBlock block({1, 3}, Everywhere(1));
  SamplePoints(source.Samples(), block.Samples(), block.Size(), points,
               {bounds, kInterpolate, kLeaveUnwritten});
  EXPECT_THAT(block.FirstRow(), ElementsAre(95, 140, 1));
}

}  // namespace
}  // namespace rows
