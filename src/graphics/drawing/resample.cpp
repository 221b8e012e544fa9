/*
 * Stretches a rectangle of source pixels to another size, either by picking one source pixel for
 * each result or by averaging all those it covers. Resample sets up an Axis for each direction,
 * which maps destination places back to source places, and then chooses the method. Both methods
 * work out the columns once, then go down the result row by row and load the source rows they need
 * into a single buffer. Weights for rows and columns are separate and are multiplied where they
 * meet.
 */
#include "graphics/drawing/resample.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

using platform::Image;
using platform::Pixel;

namespace {

// A source row or column, and its share of a destination one.
struct Tap {
  int32_t index;
  // The weights for one destination row or column add up to 1, apart from rounding.
  float weight;
};

using Taps = std::vector<Tap>;

// A stretching in one direction.
class Axis {
public:
  // The fields are doubles, so the products in SourceOf cannot overflow as integers would.
  Axis(const Stretching& stretching, Orientation along)
      : fromStart_(stretching.from.TopLeft().Coordinate(along)),
        toStart_(stretching.to.TopLeft().Coordinate(along)),
        fromLength_(stretching.from.Extent(along)),
        toLength_(stretching.to.Extent(along)),
        first_(stretching.readable.TopLeft().Coordinate(along)),
        last_(stretching.readable.BottomRight().Coordinate(along) - 1) {}

  // Asks for the middle of the destination pixel: from 4 to 2 pixels, index 0 maps 0.5 to 1.0 and
  // takes source pixel 1, and index 1 takes pixel 3.
  int32_t Nearest(int32_t index) const { return Readable(SourceOf(index + 0.5)); }

  // From 3 to 2 pixels, index 0 covers the places 0 to 1.5, so pixel 0 gets 1 / 1.5 = 0.67 and
  // pixel 1 gets 0.5 / 1.5 = 0.33. When enlarging 2 to 4, index 0 covers 0 to 0.5 and has pixel 0
  // alone, with weight 1.
  Taps Covered(int32_t index) const {
    const double begin = SourceOf(index);
    const double end = SourceOf(index + 1);
    Taps taps;
    for (double edge = std::floor(begin); edge < end; ++edge) {
      taps.push_back(
          {Readable(edge), float((std::min(edge + 1, end) - std::max(edge, begin)) / (end - begin))});
    }
    return taps;
  }

private:
  double SourceOf(double place) const { return fromStart_ + (place - toStart_) * fromLength_ / toLength_; }
  // Clamping repeats the edge pixels. Covered may then list one index several times, which does no
  // harm as the weights add up.
  int32_t Readable(double place) const { return int32_t(std::clamp(std::floor(place), first_, last_)); }

  double fromStart_;
  double toStart_;
  double fromLength_;
  double toLength_;
  double first_;
  double last_;
};

// The same columns of one source row after the other.
class SourceRows {
public:
  // Keeps a reference, so the source must outlive it. Only columns from first to last may be asked
  // for, and each Load replaces the row before.
  SourceRows(const PixelMapReader& source, int32_t first, int32_t last)
      : source_(source), first_(first), pixels_(size_t(last - first + 1)) {}

  void Load(int32_t v) { source_.Read({v, first_}, pixels_); }
  Pixel operator[](int32_t h) const { return pixels_[size_t(h - first_)]; }

private:
  const PixelMapReader& source_;
  int32_t first_;
  std::vector<Pixel> pixels_;
};

class PixelSum {
public:
  void Add(Pixel pixel, float weight) {
    for (size_t i = 0; i < components_.size(); ++i) components_[i] += weight * float(pixel >> 8 * i & 0xFF);
  }
  Pixel Rounded() const {
    Pixel pixel = 0;
    for (size_t i = 0; i < components_.size(); ++i)
      pixel |= std::min(Pixel(components_[i] + 0.5F), 0xFFU) << 8 * i;
    return pixel;
  }

private:
  std::array<float, 4> components_{};
};

Image PickNearest(const PixelMapReader& source, const Axis& down, const Axis& across,
                  const LongRect& wanted) {
  std::vector<int32_t> columns;
  for (int32_t h = wanted.left; h < wanted.right; ++h) columns.push_back(across.Nearest(h));

  Image result(wanted.Size());
  // Source places grow with h, so the first and last columns are also the lowest and highest ones.
  // An empty `wanted` would leave no front or back.
  SourceRows row(source, columns.front(), columns.back());
  for (int32_t v = wanted.top; v < wanted.bottom; ++v) {
    row.Load(down.Nearest(v));
    std::ranges::transform(columns, result.Row(v - wanted.top), [&](int32_t h) { return row[h]; });
  }
  return result;
}

Image AverageAreas(const PixelMapReader& source, const Axis& down, const Axis& across,
                   const LongRect& wanted) {
  std::vector<Taps> columns;
  for (int32_t h = wanted.left; h < wanted.right; ++h) columns.push_back(across.Covered(h));

  Image result(wanted.Size());
  SourceRows row(source, columns.front().front().index, columns.back().back().index);
  std::vector<PixelSum> sums;
  for (int32_t v = wanted.top; v < wanted.bottom; ++v) {
    // Each result row starts from zero, and a source row on the border of two results is loaded
    // for both.
    sums.assign(columns.size(), {});
    for (const Tap& rowTap : down.Covered(v)) {
      row.Load(rowTap.index);
      for (size_t h = 0; h < columns.size(); ++h) {
        for (const Tap& tap : columns[h]) sums[h].Add(row[tap.index], rowTap.weight * tap.weight);
      }
    }
    std::ranges::transform(sums, result.Row(v - wanted.top), &PixelSum::Rounded);
  }
  return result;
}

}  // namespace

Image Resample(const PixelMapReader& source, const Stretching& stretching, const LongRect& wanted) {
  const Axis down(stretching, Orientation::kVertical);
  const Axis across(stretching, Orientation::kHorizontal);
  // At equal sizes each pixel has exactly one source pixel, so picking gives the same as averaging
  // with less work.
  const bool averages =
      stretching.method == Stretch::kHalftone && stretching.from.Size() != stretching.to.Size();
  return averages ? AverageAreas(source, down, across, wanted) : PickNearest(source, down, across, wanted);
}
