/*
 * Fills blocks of 8-bit samples, and in one case single bits, from a source that is looked up,
 * averaged or filtered at given positions. The nearest, box and filter routines read tables with
 * one entry for each destination row or column. FilterRows does the filtering for both directions;
 * the horizontal one reaches it by transposing small blocks. The scaled and projective routines go
 * along each row and mostly read through a RowSampler, which picks between nearest, two taps and
 * four taps. The last two take a position for each pixel and pass it through PlaceOf and
 * Interpolate. Nothing is kept between calls.
 */
#include "pixels/rows/resample_rows.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <limits>

#include "pixels/rows/arithmetic.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/rows/sample_loop.h"

namespace rows {
namespace {

// Takes a sum of samples times weights, where kFullWeight stands for 1, back to a byte. Adding
// half of it before the shift rounds to the nearest: 24576 is 1.5 and gives (24576 + 8192) >> 14 =
// 2. Negative weights can push the result below 0 or above 255, hence the clamp.
constexpr uint8_t FilteredByte(int sum) {
  return ClampToByte((sum + kFullWeight / 2) >> 14);
}

// `first` is the sample under tap 0.
[[gnu::always_inline]] inline uint8_t ApplyTaps(const uint8_t* first, ptrdiff_t step, const int16_t* weights,
                                                int taps) {
  // An int is wide enough: 16 taps of the largest weight and sample give 16 * 32767 * 255, about
  // 134 million.
  int sum = 0;
  for (int tap = 0; tap < taps; ++tap) sum += weights[tap] * int16_t{first[tap * step]};
  return FilteredByte(sum);
}

// With the number of taps fixed at compile time, the inner loop of ApplyTaps can be unrolled and
// the loop over `i` widened. `__restrict` promises the compiler that `out` overlaps none of the
// samples.
template <int kTaps>
[[gnu::always_inline]] inline void FilterNeighbours(const uint8_t* first, ptrdiff_t step,
                                                    const int16_t* weights, uint8_t* __restrict out,
                                                    int count) {
  for (int i = 0; i < count; ++i) out[i] = ApplyTaps(first + i, step, weights, kTaps);
}

// Makes row 0 of `to` from the rows of `from`, one for each tap.
[[gnu::always_inline]] inline void FilterRow(ConstPlane from, Plane to, int columns, const int16_t* weights,
                                             int taps) {
  // The fixed versions need neighbouring samples in both planes. Tap counts without a case, such
  // as 3, drop out of the switch into the general loop below, which gives the same values.
  if (from.columnStep == 1 && to.columnStep == 1) {
    switch (taps) {
      case 2: return FilterNeighbours<2>(from.data, from.rowStep, weights, to.data, columns);
      case 4: return FilterNeighbours<4>(from.data, from.rowStep, weights, to.data, columns);
      case 6: return FilterNeighbours<6>(from.data, from.rowStep, weights, to.data, columns);
      case 8: return FilterNeighbours<8>(from.data, from.rowStep, weights, to.data, columns);
      case 10: return FilterNeighbours<10>(from.data, from.rowStep, weights, to.data, columns);
      case 12: return FilterNeighbours<12>(from.data, from.rowStep, weights, to.data, columns);
      case 14: return FilterNeighbours<14>(from.data, from.rowStep, weights, to.data, columns);
      case 16: return FilterNeighbours<16>(from.data, from.rowStep, weights, to.data, columns);
    }
  }
  for (int i = 0; i < columns; ++i) to[{0, i}] = ApplyTaps(&from[{0, i}], from.rowStep, weights, taps);
}

// `origin` is the source row that `from` points at.
ROW_ROUTINE void FilterRows(ConstPlane from, int origin, Plane to, int columns, FilterPositions rows,
                            Filter filter) {
  const int taps = filter.Taps();
  for (int row = 0; row < std::ssize(rows.starts); ++row) {
    // Tap 0 lies taps / 2 - 1 rows above the start. With 4 taps, start 10 and origin 9, that is
    // row 10 - 9 - 2 + 1 = 0 of `from`.
    FilterRow(from.From({rows.starts[row] - origin - taps / 2 + 1, 0}), to.From({row, 0}), columns,
              &filter.weights[rows.phases[row] * taps], taps);
  }
}

// Makes row 0 of `to`.
[[gnu::always_inline]] inline void MeanOfRows(ConstPlane from, Plane to, LongPoint size) {
  // One or two rows need no sums. For a single row, the last row is the first one too, and (a + a
  // + 1) >> 1 gives back a.
  if (size.v <= 2) {
    const auto mean = [](uint8_t a, uint8_t b, uint8_t& out) {
      out = static_cast<uint8_t>((a + b + 1) >> 1);
    };
    return ForEachSample({1, size.h}, mean, from, from.From({size.v - 1, 0}), to);
  }
  // Sums are kept for one strip of columns at a time, so they fit a small array on the stack
  // however wide the block is.
  constexpr int kStrip = 512;
  for (int left = 0; left < size.h; left += kStrip) {
    const int count = std::min(kStrip, size.h - left);
    int sums[kStrip];
    // Starting at half the divisor makes the truncation at the end round to the nearest, with
    // halves going up, as in the branch above.
    std::fill_n(sums, count, size.v / 2);
    for (int row = 0; row < size.v; ++row) {
      for (int i = 0; i < count; ++i) sums[i] += from[{row, left + i}];
    }
    // Unlike whole numbers, doubles are divided many at a time.
    for (int i = 0; i < count; ++i) to[{0, left + i}] = static_cast<uint8_t>(sums[i] / double(size.v));
  }
}

// Reads one source row at whole and at fractional positions.
class RowSampler {
public:
  // Keeps a bare pointer to the weights, so they must outlive the sampler. Null stands for no
  // filter. Only a filter of 2 taps is told apart; every other one is read as having 4.
  RowSampler(ConstPlane row, std::optional<Filter> filter)
      : row_(row),
        weights_(filter ? filter->weights.data() : nullptr),
        isLinear_(filter && filter->Taps() == 2) {}

  bool Filters() const { return weights_ != nullptr; }
  uint8_t At(int index) const { return row_[{0, index}]; }

  // `phase` is 0 to 31. Without a filter, 16 and above go to the next sample: index 4 with phase
  // 22 reads sample 5. Two taps read `index` and the sample after it, four read index - 1 to index
  // + 2, and the caller must keep these inside the margins.
  uint8_t At(int index, int phase) const {
    if (!weights_) return At(index + (phase >= kFilterPhases / 2));
    if (isLinear_) return ApplyTaps(&row_[{0, index}], row_.columnStep, weights_ + 2 * phase, 2);
    return ApplyTaps(&row_[{0, index - 1}], row_.columnStep, weights_ + 4 * phase, 4);
  }

private:
  ConstPlane row_;
  const int16_t* weights_;
  bool isLinear_;
};

// 32 bits of fraction. A narrow row far away from the destination needs more than 32 in front of them.
__extension__ using WidePosition = __int128;

struct RowWalk {
  WidePosition position = 0;
  int64_t step = 0;
};

// One destination pixel spans length * 256 / |extent| samples; the shift by 40 is 8 bits for the
// 256ths and 32 of fraction. Length 40 and extent 10240 give 1 << 32, one sample a pixel. The
// start is the source position of destination pixel 0. Both come from magnitudes and get their
// signs last, so mirrored rows round symmetrically.
RowWalk StartWalk(ScaledRow row, int length) {
  // A row squeezed to nothing would divide by zero. Its walk stands still on the first margin
  // sample, which then fills the destination row.
  if (row.extent == 0) return {WidePosition{-kRowMarginBefore} << 32, 0};
  const int64_t step = (int64_t{length} << 40) / std::abs(int64_t{row.extent});
  // The product can exceed 64 bits: an offset near 2^31 times a step of 40 << 40 is about 2^76.
  // Adding 128 rounds the division by 256.
  const WidePosition distance = (WidePosition{std::abs(int64_t{row.offset})} * step + 128) >> 8;
  const WidePosition start = row.offset > 0 ? -distance : distance;
  return row.extent > 0 ? RowWalk{start, step} : RowWalk{-start, -step};
}

// The top 5 of the 32 fraction bits: half a sample is 0x80000000, and that >> 27 is phase 16. For
// negative positions the low bits still count upward from the floor that >> 32 takes.
constexpr int PhaseOf(WidePosition position) {
  return static_cast<int>(static_cast<uint32_t>(position) >> 27);
}

void WalkOneByOne(const RowSampler& source, int length, RowWalk walk, Plane to, int count) {
  for (int i = 0; i < count; ++i, walk.position += walk.step) {
    const WidePosition index = walk.position >> 32;
    // Beyond either end one margin sample is repeated. The last index that may be filtered is
    // length + 1, whose four taps reach length + 3, the end of the margin.
    if (index >= length + 2) {
      to[{0, i}] = source.At(length + 2);
    } else if (index < -3 || (index == -3 && source.Filters())) {
      // With four taps, index -3 would read sample -4, in front of the margin. Without a filter it
      // is within reach, and may still round to -2.
      to[{0, i}] = source.At(-3);
    } else {
      to[{0, i}] = source.At(static_cast<int>(index), PhaseOf(walk.position));
    }
  }
}

// The number of pixels for which ResampleRowsScaled chooses a path at once. It also sizes the
// arrays of FilterBatch, whose `count` must not exceed it.
constexpr int kBatch = 128;

// The same for four taps, where the walk stays on the row. Samples and weights are collected first, so that
// the arithmetic can be done many at a time.
ROW_ROUTINE void FilterBatch(const uint8_t* row, RowWalk walk, const int16_t* weights,
                             uint8_t* __restrict out, int count) {
  uint8_t samples[kBatch][4];
  int16_t factors[kBatch][4];
  // 64 bits are enough here, because the caller has checked that the walk stays on the row and its
  // margins.
  auto position = static_cast<int64_t>(walk.position);
  for (int i = 0; i < count; ++i, position += walk.step) {
    std::memcpy(samples[i], row + (position >> 32) - 1, sizeof samples[i]);
    std::memcpy(factors[i], weights + 4 * PhaseOf(position), sizeof factors[i]);
  }
  for (int i = 0; i < count; ++i) out[i] = ApplyTaps(samples[i], 1, factors[i], 4);
}

// In 32nds of a sample. Nothing where the mapping has no answer.
std::optional<int32_t> ProjectedPosition(const ProjectiveRow& row, int column) {
  // Unsigned arithmetic wraps around on overflow, where signed arithmetic would be undefined.
  const auto advanced = [column](int64_t start, int64_t step) {
    return static_cast<int64_t>(static_cast<uint64_t>(start) + static_cast<uint64_t>(step) * column);
  };
  // With a numerator step of 900 and a denominator falling from 70 << 16 by 1 << 16, column 10
  // gives 9000 / 60 = 150: sample 4 and 22 32nds.
  const int64_t numerator = advanced(row.numerator, row.numeratorStep);
  const auto divisor = static_cast<int32_t>(advanced(row.denominator, row.denominatorStep) >> 16);
  // A divisor of 0 is a pole of the mapping. The smallest numerator is left out because dividing
  // it by -1 overflows.
  if (divisor == 0 || numerator == std::numeric_limits<int64_t>::min()) return std::nullopt;
  const int64_t position = numerator / divisor;
  if (position != static_cast<int32_t>(position)) return std::nullopt;
  return static_cast<int32_t>(position);
}

// A sample, and how far the position lies toward the next one.
struct Place {
  int index = 0;
  uint8_t fraction = 0;
};

// Turns a 16.16 position into a place counted from `low`. Interpolation takes off 0x80, so with
// low = 5 the position 0x58080 becomes 0x8000: sample 0, fraction 128 of 256. Nearest takes off
// half a sample and drops the fraction, so 0x60080 reads sample 0 and 0x68000 sample 1. `high`
// must be above `low`, or the clamp has no valid range.
std::optional<Place> PlaceOf(int32_t position, int low, int high, const Sampling& sampling) {
  const bool interpolates = sampling.method == Sampling::Method::kInterpolate;
  const int64_t distance = position - (int64_t{low} << 16) - (interpolates ? 0x80 : 0x8000);
  // The upper limit is the last sample with fraction 0, so Interpolate does not read at `high` or
  // beyond. If the clamp changed the distance, the position was outside.
  const int64_t inside = std::clamp<int64_t>(distance, 0, int64_t{high - low - 1} << 16);
  if (inside != distance && sampling.outside == Sampling::Outside::kLeaveUnwritten) return std::nullopt;
  return Place{static_cast<int>(inside >> 16), static_cast<uint8_t>(interpolates ? inside >> 8 : 0)};
}

// Reads the next sample only when it counts: it may lie outside.
template <typename Read>
uint8_t Interpolate(Place place, Read read) {
  const uint8_t sample = read(place.index);
  return place.fraction == 0 ? sample : Approach(sample, read(place.index + 1), place.fraction);
}

}  // namespace

// Table entries may repeat or run backwards, since each is looked up by itself.
void ResampleRowsNearest(ConstPlane from, Plane to, const NearestTables& tables) {
  const auto [origin, rows, columns] = tables;
  for (int row = 0; row < std::ssize(rows); ++row) {
    const ConstPlane line = from.From({rows[row] - origin.v, 0});
    for (int i = 0; i < std::ssize(columns); ++i) to[{row, i}] = line[{0, columns[i] - origin.h}];
  }
}

void ResampleBitRowsNearest(ConstBitPlane from, BitPlane to, const NearestTables& tables) {
  const auto [origin, rows, columns] = tables;
  for (int row = 0; row < std::ssize(rows); ++row) {
    for (int i = 0; i < std::ssize(columns); ++i) {
      to.Put({row, i}, from.IsSet(LongPoint{rows[row], columns[i]} - origin));
    }
  }
}

void BoxReduceHorizontal(ConstPlane from, Plane to, int rows, std::span<const int32_t> widths) {
  for (int row = 0; row < rows; ++row) {
    int next = 0;
    for (int column = 0; column < std::ssize(widths); ++column) {
      const int width = widths[column];
      // The destination keeps what it had, and `next` stays where it is for the following run.
      if (width == 0) continue;
      // Half the width rounds the mean: 10, 11 and 13 give (1 + 34) / 3 = 11.
      int sum = width / 2;
      for (const int end = next + width; next < end; ++next) sum += from[{row, next}];
      to[{row, column}] = static_cast<uint8_t>(sum / width);
    }
  }
}

ROW_ROUTINE void BoxReduceVertical(ConstPlane from, Plane to, int columns, std::span<const int32_t> heights) {
  // The update adds the height of the row just done and only then moves on, so `next` is the first
  // source row of the coming run. Runs of 0 are passed over, since MeanOfRows needs at least one
  // row.
  for (int row = 0, next = 0; row < std::ssize(heights); next += heights[row++]) {
    if (heights[row] > 0) MeanOfRows(from.From({next, 0}), to.From({row, 0}), {heights[row], columns});
  }
}

void FilterResampleVertical(ConstPlane from, Plane to, int columns, FilterPositions rows, Filter filter) {
  FilterRows(from, 0, to, columns, rows, filter);
}

// Along a row every pixel has weights of its own. So blocks are turned on their side, where a whole row
// shares them.
void FilterResampleHorizontal(ConstPlane from, Plane to, int rows, FilterPositions columns, Filter filter) {
  constexpr int kBlockRows = 64;
  constexpr int kBlockColumns = 256;
  uint8_t turnedSource[kBlockColumns * kBlockRows];
  uint8_t turnedResult[kBlockColumns * kBlockRows];
  const Plane source{turnedSource, kBlockRows};
  const Plane result{turnedResult, kBlockRows};

  const int taps = filter.Taps();
  const int total = static_cast<int>(columns.starts.size());
  for (int left = 0, count = 0; left < total; left += count) {
    // As many columns as have all their taps inside one block.
    int low = columns.starts[left];
    int high = low;
    // `low` and `high` bound the starts taken so far, which need not ascend. Counting from 1 makes
    // each round move on, but one column's taps must then fit a block: at most 256.
    for (count = 1; count < std::min(kBlockColumns, total - left); ++count) {
      const int start = columns.starts[left + count];
      if (std::max(high, start) - std::min(low, start) + taps > kBlockColumns) break;
      low = std::min(low, start);
      high = std::max(high, start);
    }

    // The first source column under a tap. With 4 taps and starts from 10 to 20 this is 9, and
    // high - low + taps = 14 columns are copied, 9 to 22.
    const int origin = low - taps / 2 + 1;
    const FilterPositions part{columns.starts.subspan(left, count), columns.phases.subspan(left, count)};
    for (int top = 0; top < rows; top += kBlockRows) {
      const int height = std::min(kBlockRows, rows - top);
      CopyRows(from.From({top, origin}).Transposed(), source, {high - low + taps, height});
      FilterRows(source, origin, result, height, part, filter);
      CopyRows(result.Transposed(), to.From({top, left}), {height, count});
    }
  }
}

void ResampleRowsScaled(ConstPlane from, int length, Plane to, int columns, std::span<const ScaledRow> rows,
                        std::optional<Filter> filter) {
  const bool takesBatches = filter && filter->Taps() == 4 && from.columnStep == 1 && to.columnStep == 1;
  const auto isInside = [length](WidePosition position) {
    // Indexes -2 to length + 1, where four taps stay within the margins.
    return position >> 32 > -kRowMarginBefore && position >> 32 < length + 2;
  };
  for (int row = 0; row < std::ssize(rows); ++row) {
    const RowSampler source(from.From({row, 0}), filter);
    RowWalk walk = StartWalk(rows[row], length);
    for (int first = 0; first < columns; first += kBatch) {
      const int count = std::min(kBatch, columns - first);
      // The position just after the batch. The step is constant, so if both ends are inside, all
      // pixels between them are too.
      const WidePosition next = walk.position + WidePosition{walk.step} * count;
      if (takesBatches && isInside(walk.position) && isInside(next)) {
        FilterBatch(from.Row(row), walk, filter->weights.data(), &to[{row, first}], count);
      } else {
        WalkOneByOne(source, length, walk, to.From({row, first}), count);
      }
      // Both routines move only their own copy of the walk.
      walk.position = next;
    }
  }
}

void ResampleRowsProjective(ConstPlane from, int length, Plane to, int columns,
                            std::span<const ProjectiveRow> rows, std::optional<Filter> filter) {
  for (int row = 0; row < std::ssize(rows); ++row) {
    const RowSampler source(from.From({row, 0}), filter);
    for (int i = 0; i < columns; ++i) {
      const std::optional<int32_t> position = ProjectedPosition(rows[row], i);
      // A pixel without an answer shows the same sample as one far in front of the row. The lowest
      // position left is -63, index -2 and phase 1, whose four taps begin at -3.
      if (!position || *position <= -2 * kFilterPhases) {
        to[{row, i}] = source.At(-2);
      } else if (*position >= kFilterPhases * (length + 1)) {
        to[{row, i}] = source.At(length + 1);
      } else {
        to[{row, i}] = source.At(*position >> 5, *position & 31);
      }
    }
  }
}

void SampleRows(ConstPlane from, Plane to, LongPoint size, std::span<const int32_t> positions,
                const Sampling& sampling) {
  auto position = positions.begin();
  for (int row = 0; row < size.v; ++row) {
    // The table moves on even where a pixel is left unwritten, so later pixels keep their own
    // positions.
    for (int i = 0; i < size.h; ++i, ++position) {
      if (const auto across = PlaceOf(*position, sampling.bounds.left, sampling.bounds.right, sampling)) {
        to[{row, i}] = Interpolate(*across, [&](int h) { return from[{row, h}]; });
      }
    }
  }
}

void SamplePoints(ConstPlane from, Plane to, LongPoint size, std::span<const LongPoint> positions,
                  const Sampling& sampling) {
  auto position = positions.begin();
  for (int row = 0; row < size.v; ++row) {
    for (int i = 0; i < size.h; ++i, ++position) {
      const auto down = PlaceOf(position->v, sampling.bounds.top, sampling.bounds.bottom, sampling);
      const auto across = PlaceOf(position->h, sampling.bounds.left, sampling.bounds.right, sampling);
      if (!down || !across) continue;
      // Each column that is needed is first interpolated downward, then the results are
      // interpolated across.
      to[{row, i}] = Interpolate(*across, [&](int h) {
        return Interpolate(*down, [&](int v) { return from[{v, h}]; });
      });
    }
  }
}

}  // namespace rows
