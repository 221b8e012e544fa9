#include "pixels/neighbourhood/rows/rank_rows.h"

#include <algorithm>
#include <array>
#include <bit>
#include <limits>
#include <utility>
#include <vector>

#include "pixels/rows/byte_rows.h"
#include "pixels/rows/sample_loop.h"
#include "pixels/rows/scratch_plane.h"

namespace rows {
namespace {

constexpr auto kLarger = [](uint8_t a, uint8_t b) { return a > b ? a : b; };
constexpr auto kSmaller = [](uint8_t a, uint8_t b) { return a < b ? a : b; };

// The pairs that Batcher's merge exchange puts in order, one after the other, to sort so many values.
struct SortingNetwork {
  constexpr explicit SortingNetwork(int values) {
    for (int run = 1; run < values; run *= 2) {
      for (int gap = run; gap >= 1; gap /= 2) {
        for (int start = gap % run; start + gap < values; start += 2 * gap) {
          for (int i = start; i < start + gap && i + gap < values; ++i) {
            if (i / (2 * run) == (i + gap) / (2 * run)) pairs[count++] = {i, i + gap};
          }
        }
      }
    }
  }

  std::array<std::array<int, 2>, 160> pairs{};
  int count = 0;
};

template <int kLow, int kHigh>
[[gnu::always_inline]] inline void PutInOrder(uint8_t* values) {
  const uint8_t low = kSmaller(values[kLow], values[kHigh]);
  values[kHigh] = kLarger(values[kLow], values[kHigh]);
  values[kLow] = low;
}

template <int kSide>
constexpr SortingNetwork kSquareNetwork(kSide* kSide);

// Without a branch, so that many pixels are sorted at a time. The compiler drops what the middle does not
// need.
template <int kSide, int... kPlaces, int... kSteps>
[[gnu::always_inline]] inline void MedianByNetwork(ConstPlane corner, Plane to, LongPoint size,
                                                   std::integer_sequence<int, kPlaces...>,
                                                   std::integer_sequence<int, kSteps...>) {
  for (int row = 0; row < size.v; ++row) {
    const uint8_t* in = corner.Row(row);
    uint8_t* out = to.Row(row);
    INDEPENDENT_TURNS
    for (ptrdiff_t i = 0; i < size.h; ++i) {
      uint8_t values[] = {in[kPlaces / kSide * corner.rowStep + kPlaces % kSide + i]...};
      (PutInOrder<kSquareNetwork<kSide>.pairs[kSteps][0], kSquareNetwork<kSide>.pairs[kSteps][1]>(values),
       ...);
      out[i] = values[kSide * kSide / 2];
    }
  }
}

template <int kSide>
[[gnu::always_inline]] inline void MedianByNetwork(ConstPlane corner, Plane to, LongPoint size) {
  MedianByNetwork<kSide>(corner, to, size, std::make_integer_sequence<int, kSide * kSide>(),
                         std::make_integer_sequence<int, kSquareNetwork<kSide>.count>());
}

// Perreault and Hébert's median. Every column has a histogram that moves down a pixel for each row, and the
// square's moves along by whole columns. Histograms have 16 coarse bins of 16 fine ones each; a bin counts
// its values together with all lower ones of its group, so that the median is found by counting the bins
// below the half.
template <typename Count>
class SlidingMedian {
public:
  SlidingMedian(int width, int side) : width_(width), side_(side), coarse_(width), fine_(kBins * width) {
    for (int value = 0; value < kBins; ++value) {
      for (int bin = value; bin < kBins; ++bin) steps_[value].counts[bin] = 1;
    }
  }

  // `kSign` is 1 for a row that enters the squares and -1 for one that leaves.
  template <int kSign>
  [[gnu::always_inline]] void CountRow(const uint8_t* row) {
    for (int i = 0; i < width_; ++i) {
      coarse_[i].template Add<kSign>(steps_[row[i] / kBins]);
      fine_[row[i] / kBins * width_ + i].template Add<kSign>(steps_[row[i] % kBins]);
    }
  }

  [[gnu::always_inline]] void WriteRow(uint8_t* out) const {
    const auto half = static_cast<Count>(side_ * side_ / 2);
    Bins coarse;
    for (int i = 0; i < side_ - 1; ++i) coarse.template Add<1>(coarse_[i]);
    // Fine bins are brought up to date only when the median falls in them.
    std::array<Bins, kBins> fine;
    std::array<int, kBins> fineAt;
    fineAt.fill(-side_);

    for (int i = 0; i + side_ <= width_; ++i) {
      coarse.template Add<1>(coarse_[i + side_ - 1]);
      const int group = coarse.CountUpTo(half);
      MoveFineBins(fine[group], &fine_[group * width_], std::exchange(fineAt[group], i), i);
      const Count below = group == 0 ? 0 : coarse.counts[group - 1];
      out[i] = static_cast<uint8_t>(group * kBins + fine[group].CountUpTo(half - below));
      coarse.template Add<-1>(coarse_[i]);
    }
  }

private:
  static constexpr int kBins = 16;

  struct Bins {
    using Counts [[gnu::vector_size(kBins * sizeof(Count))]] = Count;

    template <int kSign>
    [[gnu::always_inline]] void Add(const Bins& other) {
      counts = kSign > 0 ? counts + other.counts : counts - other.counts;
    }
    [[gnu::always_inline]] int CountUpTo(Count limit) const {
      using Flags [[gnu::vector_size(kBins)]] = int8_t;
      const auto words =
          std::bit_cast<std::array<uint64_t, 2>>(__builtin_convertvector(counts <= limit, Flags));
      return (std::popcount(words[0]) + std::popcount(words[1])) / 8;
    }

    alignas(sizeof(Counts)) Counts counts{};
  };

  [[gnu::always_inline]] void MoveFineBins(Bins& bins, const Bins* columns, int from, int to) const {
    if (2 * (to - from) > side_) {
      bins = {};
      for (int i = to; i < to + side_; ++i) bins.template Add<1>(columns[i]);
      return;
    }
    for (int i = from; i < to; ++i) {
      bins.template Add<1>(columns[i + side_]);
      bins.template Add<-1>(columns[i]);
    }
  }

  int width_;
  int side_;
  std::array<Bins, kBins> steps_;
  std::vector<Bins> coarse_;
  std::vector<Bins> fine_;
};

template <typename Count>
[[gnu::always_inline]] inline void MedianByHistograms(ConstPlane corner, Plane to, LongPoint size, int side) {
  SlidingMedian<Count> median(size.h + side - 1, side);
  for (int row = 0; row < side - 1; ++row) median.template CountRow<1>(corner.Row(row));
  for (int row = 0; row < size.v; ++row) {
    median.template CountRow<1>(corner.Row(row + side - 1));
    median.WriteRow(to.Row(row));
    median.template CountRow<-1>(corner.Row(row));
  }
}

// Each pass joins two windows into one that is up to twice as long: first down, then across.
[[gnu::always_inline]] inline void ExtremeOfSquare(ConstPlane from, Plane to, LongPoint size, int radius,
                                                   auto choose) {
  const LongPoint margin{radius, radius};
  const ScratchPlane scratch[] = {ScratchPlane(size, margin), ScratchPlane(size, margin)};
  const auto join = [choose](uint8_t a, uint8_t b, uint8_t& result) { result = choose(a, b); };
  ConstPlane windows = from.From(-margin);
  LongPoint count = size + margin + margin;
  int pass = 0;
  for (const Orientation along : {Orientation::kVertical, Orientation::kHorizontal}) {
    for (int length = 1; length <= 2 * radius; length *= 2) {
      LongPoint gap;
      gap.Coordinate(along) = std::min(length, 2 * radius + 1 - length);
      count -= gap;
      const Plane joined = count == size ? to : scratch[pass++ % 2].WithMargin();
      ForEachSample(count, join, windows, windows.From(gap), joined);
      windows = joined;
    }
  }
  if (radius == 0) CopyRows(from, to, size);
}

}  // namespace

ROW_ROUTINE void MedianSquare(ConstPlane from, Plane to, LongPoint size, int radius) {
  const ConstPlane corner = from.From({-radius, -radius});
  const int side = 2 * radius + 1;
  if (side == 1) return CopyRows(from, to, size);
  if (side == 3) return MedianByNetwork<3>(corner, to, size);
  if (side == 5) return MedianByNetwork<5>(corner, to, size);
  if (side * side <= std::numeric_limits<uint16_t>::max())
    return MedianByHistograms<uint16_t>(corner, to, size, side);
  MedianByHistograms<uint32_t>(corner, to, size, side);
}

ROW_ROUTINE void MaximumOfSquare(ConstPlane from, Plane to, LongPoint size, int radius) {
  ExtremeOfSquare(from, to, size, radius, kLarger);
}

ROW_ROUTINE void MinimumOfSquare(ConstPlane from, Plane to, LongPoint size, int radius) {
  ExtremeOfSquare(from, to, size, radius, kSmaller);
}

}  // namespace rows
