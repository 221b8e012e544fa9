/*
 * Blurs blocks by weighted sums or by box means, and combines a blurred block with its original.
 * Convolve works along one axis, so a blur in both directions takes two calls. BoxMean sends small
 * squares to a routine of their own; for other boxes it keeps one running sum per column and moves
 * it down row by row, then takes differences of totals along the row. The output planes are
 * written while the source is still being read, so they must not overlap it there.
 */
#include "pixels/neighbourhood/rows/blur_rows.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "pixels/rows/arithmetic.h"
#include "pixels/rows/sample_loop.h"

namespace rows {
namespace {

// The largest product, 255.5 times 1 << 23, still fits in 32 bits.
constexpr int kReciprocalShift = 23;
constexpr int kLanes = 8;
using Lanes [[gnu::vector_size(kLanes * sizeof(uint32_t))]] = uint32_t;

// totals[i] becomes the sum of values[0] to values[i]. The compiler cannot widen this by itself. Both arrays
// have room for whole groups of lanes.
[[gnu::always_inline]] inline void AddUp(const uint32_t* values, uint32_t* totals, int count) {
  constexpr Lanes kZero{};
  Lanes carry{};
  for (int i = 0; i < count; i += kLanes) {
    Lanes sums;
    std::memcpy(&sums, values + i, sizeof sums);
    // Two shifted additions give running sums within each half of four lanes: eight ones become 1
    // 2 2 2 and then 1 2 3 4, in both halves.
    sums += __builtin_shufflevector(kZero, sums, 3, 8, 9, 10, 7, 12, 13, 14);
    sums += __builtin_shufflevector(kZero, sums, 2, 3, 8, 9, 6, 7, 12, 13);
    // Taken before the carry is added, so it holds the bare total of each half. The lower total
    // then goes onto the upper half, turning 1 2 3 4 into 5 6 7 8, and both totals go into the
    // carry.
    const Lanes halves = __builtin_shufflevector(sums, sums, 3, 3, 3, 3, 7, 7, 7, 7);
    sums += __builtin_shufflevector(kZero, halves, 0, 1, 2, 3, 8, 9, 10, 11) + carry;
    carry += halves + __builtin_shufflevector(halves, halves, 4, 5, 6, 7, 0, 1, 2, 3);
    std::memcpy(totals + i, &sums, sizeof sums);
  }
}

// Calls visit(i) for all i below `count`, some twice: the ragged end is done as a whole group that overlaps
// the one before it, because alone it would take as long as the rest of the row.
[[gnu::always_inline]] inline void ForEachInGroups(int count, auto visit) {
  // For a count of 75 the groups cover 0 to 63 and the last one 43 to 74. As 43 to 63 are visited
  // twice, `visit` must assign its result and not add to it; loops that accumulate in place are
  // written out instead.
  constexpr int kGroup = 32;
  const int whole = count < kGroup ? count : count / kGroup * kGroup;
  INDEPENDENT_TURNS
  for (int i = 0; i < whole; ++i) visit(i);
  if (whole == count) return;
  INDEPENDENT_TURNS
  for (ptrdiff_t i = 0; i < kGroup; ++i) visit(count - kGroup + i);
}

// The sums of a box of few pixels fit in 16 bits, and are quicker added anew than kept running.
template <int kSide>
[[gnu::always_inline]] inline void SmallSquareMean(ConstPlane from, Plane to, LongPoint size) {
  std::vector<uint16_t> columnSums(size.h + kSide - 1);
  uint16_t* columns = columnSums.data();
  for (int row = 0; row < size.v; ++row) {
    ForEachInGroups(size.h + kSide - 1, [columns, in = from.Row(row), step = from.rowStep](ptrdiff_t i) {
      uint16_t sum = 0;
      for (int k = 0; k < kSide; ++k) sum += in[k * step + i];
      columns[i] = sum;
    });
    ForEachInGroups(size.h, [columns, out = to.Row(row)](ptrdiff_t i) {
      // Nine samples that add up to 14 give (4 + 14 - 1) / 9 = 1, the same as 18 * 932067 >> 23.
      uint16_t sum = kSide * kSide / 2;
      for (int k = 0; k < kSide; ++k) sum += columns[i + k];
      // Less one, as the truncated reciprocal of larger boxes has it.
      out[i] = static_cast<uint8_t>(static_cast<uint16_t>(sum - 1) / uint16_t{kSide * kSide});
    });
  }
}

}  // namespace

ROW_ROUTINE void Convolve(ConstPlane from, Plane to, LongPoint size, std::span<const uint8_t> weights,
                          Orientation along) {
  const ptrdiff_t step = along == Orientation::kHorizontal ? 1 : from.rowStep;
  const int half = static_cast<int>(weights.size()) / 2;
  std::vector<uint16_t> rowSums(size.h);
  uint16_t* sums = rowSums.data();
  for (int row = 0; row < size.v; ++row) {
    const uint8_t* in = from.Row(row);
    // Starts the sums of the row afresh. As the weights add up to 255, a sum is at most 255 * 255
    // = 65025 and fits in 16 bits.
    ForEachInGroups(size.h, [=, weight = weights[half]](ptrdiff_t i) {
      sums[i] = static_cast<uint16_t>(in[i] * weight);
    });
    // The symmetry lets one weight serve the pixels on both sides; `from` must be readable `half`
    // pixels beyond the block along the axis.
    for (int k = 1; k <= half; ++k) {
      const uint16_t weight = weights[half + k];
      INDEPENDENT_TURNS
      for (int i = 0; i < size.h; ++i)
        sums[i] += static_cast<uint16_t>(in[i - k * step] + in[i + k * step]) * weight;
    }
    ForEachInGroups(size.h, [sums, out = to.Row(row)](ptrdiff_t i) { out[i] = DivideBy255(sums[i]); });
  }
}

ROW_ROUTINE void BoxMean(ConstPlane from, Plane to, LongPoint size, LongPoint box) {
  if (box == LongPoint{3, 3}) return SmallSquareMean<3>(from, to, size);
  if (box == LongPoint{5, 5}) return SmallSquareMean<5>(from, to, size);

  const uint32_t area = box.v * box.h;
  const uint32_t reciprocal = (1u << kReciprocalShift) / area;
  const auto mean = [=](uint32_t sum) {
    return static_cast<uint8_t>((sum + area / 2) * reciprocal >> kReciprocalShift);
  };

  const int width = size.h + box.h - 1;
  // Rounds up to whole groups with one group to spare, which the totals use for the 0 before them.
  const int room = (width / kLanes + 2) * kLanes;
  std::vector<uint32_t> memory(3 * room);
  uint32_t* columns = memory.data();
  uint32_t* nextColumns = columns + room;
  uint32_t* totals = nextColumns + room + kLanes;  // a 0 stands before them

  for (int row = 0; row < box.v; ++row) {
    const uint8_t* in = from.Row(row);
    INDEPENDENT_TURNS
    for (int i = 0; i < width; ++i) columns[i] += in[i];
  }
  for (int row = 0; row < size.v; ++row) {
    if (row > 0) {
      // Drops the row above the box and adds its new last row. The result goes to a second array
      // because some columns are visited twice and would otherwise take the change twice.
      ForEachInGroups(width,
                      [=, leaving = from.Row(row - 1), entering = from.Row(row - 1 + box.v)](ptrdiff_t i) {
                        nextColumns[i] = columns[i] + static_cast<int16_t>(entering[i] - leaving[i]);
                      });
      std::swap(columns, nextColumns);
    }
    uint8_t* out = to.Row(row);
    if (box.h == 1) {
      ForEachInGroups(size.h, [=](ptrdiff_t i) { out[i] = mean(columns[i]); });
    } else {
      AddUp(columns, totals, width);
      // The box at i covers columns i to i + box.h - 1, so its sum is the total at its end less
      // the total just before i.
      ForEachInGroups(
          size.h, [=, ends = totals + box.h - 1](ptrdiff_t i) { out[i] = mean(ends[i] - totals[i - 1]); });
    }
  }
}

ROW_ROUTINE void UnsharpMaskRows(ConstPlane original, Plane blurred, LongPoint size, int percent,
                                 int threshold) {
  const int amount = percent * 4096 / 100;
  const auto sharpen = [=](uint8_t sample, uint8_t& result) {
    // With 200 percent and a threshold of 6, a blurred 112 over an original 100 gives a difference
    // of 24 and a result of 100 - 24 + 6 = 82. A difference within the threshold cancels out and
    // leaves the sample alone.
    const int difference = ((result - sample) * amount + 2048) >> 12;
    result = ClampToByte(sample - difference + std::min(std::max(difference, -threshold), threshold));
  };
  ForEachSample(size, sharpen, original, blurred);
}

ROW_ROUTINE void OffsetDifference(ConstPlane original, Plane blurred, LongPoint size, int offset) {
  // An offset of 128 with a sample of 100 and a blurred 112 gives 116.
  ForEachSample(
      size, [=](uint8_t sample, uint8_t& result) { result = ClampToByte(offset + sample - result); },
      original, blurred);
}

}  // namespace rows
