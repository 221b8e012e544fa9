/*
 * Offers two ways to a palette, and two ways to map pixels into one. ExactPalette keeps a sorted
 * list of colours whose positions are the palette indices, so collecting comes before writing and
 * mapping. For images with more colours, a histogram over coarse cells is cut into boxes, and the
 * median of each box becomes an entry. BuildInverseColorTable then finds an entry for each cell of
 * a palette's colour space, which makes mapping a single lookup per pixel.
 */
#include "pixels/rows/palette_rows.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <tuple>

#include "graphics/colors/color.h"
#include "pixels/rows/sample_loop.h"

namespace rows {
namespace {

constexpr int kPaletteSize = 256;
constexpr int kCellsPerAxis = 32;
// How far apart neighbouring cells lie in red, green and blue. This has to match the shifts in
// ColorCell.
constexpr int kAxisSteps[] = {32 * 32, 32, 1};

uint32_t ColorAt(const ConstColorPlanes& from, LongPoint at) {
  return PackPixel(0, from[0][at], from[1][at], from[2][at]);
}

// Carries the nearest entry seen so far along one line of cells.
void Sweep(InverseColorTable& entries, InverseColorTable& distances, int first, int step) {
  uint8_t entry = 0;
  int distance = 255;
  for (int i = 0, cell = first; i < kCellsPerAxis; ++i, cell += step) {
    distance = std::min(distance + 1, 255);
    if (distances[cell] > distance) {
      entries[cell] = entry;
      distances[cell] = static_cast<uint8_t>(distance);
    } else {
      entry = entries[cell];
      distance = distances[cell];
    }
  }
}

// Cells of a box along one axis, the last one included.
struct Span {
  int first = 0;
  int last = kCellsPerAxis - 1;
  int median = 0;

  int Extent() const { return last - first; }
};
using Box = std::array<Span, 3>;

// To the cells that hold counts. White and black do not count, as the palette has them anyway.
Box Shrunk(Box box, const ColorHistogram& counts) {
  std::array<std::array<uint64_t, kCellsPerAxis>, 3> sums{};
  for (int red = box[0].first; red <= box[0].last; ++red) {
    for (int green = box[1].first; green <= box[1].last; ++green) {
      for (int blue = box[2].first; blue <= box[2].last; ++blue) {
        const int cell = red * kAxisSteps[0] + green * kAxisSteps[1] + blue;
        // Leaves out the two corner cells whole, including the colours close to black and white
        // that share them.
        const uint64_t count = cell == 0 || cell == kColorCells - 1 ? 0 : counts[cell];
        sums[0][red] += count;
        sums[1][green] += count;
        sums[2][blue] += count;
      }
    }
  }

  for (int axis = 0; axis < 3; ++axis) {
    Span& span = box[axis];
    auto& sum = sums[axis];
    while (span.first < span.last && sum[span.last] == 0) --span.last;
    while (span.first < span.last && sum[span.first] == 0) ++span.first;
    // From here sum[i] counts the pixels up to cell i. Counts of 1, 1 and 2 in cells 4, 5 and 6
    // give 1, 2 and 4; half of the total is 2, so the median is 5. Without any counts the median
    // is 0.
    std::partial_sum(sum.begin(), sum.end(), sum.begin());
    span.median = static_cast<int>(std::ranges::lower_bound(sum, (sum.back() + 1) / 2) - sum.begin());
  }
  return box;
}

std::vector<Box> CutIntoBoxes(const ColorHistogram& counts, int boxCount) {
  const auto longestSpan = [](Box& box) { return std::ranges::max_element(box, {}, &Span::Extent); };
  std::vector<Box> boxes{Shrunk({}, counts)};
  while (std::ssize(boxes) < boxCount) {
    // The next box to cut is the one with the longest side, however many pixels it holds.
    Box& lower = *std::ranges::max_element(boxes, {}, [&](Box& box) { return longestSpan(box)->Extent(); });
    const auto axis = longestSpan(lower) - lower.begin();
    const Span span = lower[axis];
    // The longest side is a single cell, so no box can be cut and the palette gets fewer colours.
    if (span.Extent() == 0) break;

    Box upper = lower;
    // The median cell goes to the shorter side of the cut. In cells 0 to 10, a median of 7 starts
    // the upper box at 7, and a median of 3 starts it at 4. Both boxes keep at least one cell, and
    // an end cell that holds counts.
    upper[axis].first = 2 * span.median > span.first + span.last ? span.median : span.median + 1;
    lower[axis].last = upper[axis].first - 1;
    // Has to come before push_back, which may move the boxes and leave the reference dangling.
    lower = Shrunk(lower, counts);
    boxes.push_back(Shrunk(upper, counts));
  }
  return boxes;
}

uint8_t MedianValue(const Span& span) {
  // Spreads 0 to 31 over the full range of a byte: 16 becomes 128 + 4 = 132, and 31 becomes 248 +
  // 7 = 255.
  return static_cast<uint8_t>(span.median * 8 + span.median / 4);
}

auto HueOrder(const Box& box) {
  const auto wide = [&](int axis) { return static_cast<uint16_t>(MedianValue(box[axis]) * 257); };
  const auto [hue, saturation, brightness] = ConvertRGBToHSV({wide(0), wide(1), wide(2)});
  // Only the high bytes are compared, so hues that are nearly equal are ordered by saturation,
  // then by brightness.
  return std::tuple(hue >> 8, saturation >> 8, brightness >> 8);
}

}  // namespace

std::optional<int> ExactPalette::CollectExactColors(const ConstColorPlanes& from, LongPoint size) {
  for (int v = 0; v < size.v; ++v) {
    // Stops at 257 colours. The list stays at that size, so later calls answer nothing as well.
    for (int h = 0; h < size.h && colors_.size() <= kPaletteSize; ++h) {
      const uint32_t color = ColorAt(from, {v, h});
      const auto place = std::ranges::lower_bound(colors_, color, std::greater());
      // The list ends with 0, and no colour is less than that, so place can always be read.
      // Inserting in front of it keeps the descending order.
      if (*place != color) colors_.insert(place, color);
    }
  }
  if (colors_.size() > kPaletteSize) return std::nullopt;
  return static_cast<int>(colors_.size());
}

ColorTables ExactPalette::WriteExactPalette() const {
  ColorTables palette{};
  for (size_t i = 0; i < colors_.size(); ++i) {
    palette[0].at(i) = LaneOf(colors_[i], Lane::kRed);
    palette[1].at(i) = LaneOf(colors_[i], Lane::kGreen);
    palette[2].at(i) = LaneOf(colors_[i], Lane::kBlue);
  }
  return palette;
}

void ExactPalette::MapToExactPalette(const ConstColorPlanes& from, Plane to, LongPoint size) const {
  for (int v = 0; v < size.v; ++v) {
    for (int h = 0; h < size.h; ++h) {
      const auto place = std::ranges::lower_bound(colors_, ColorAt(from, {v, h}), std::greater());
      // The position is the index that WriteExactPalette gave the colour. It is right only for
      // colours that were collected.
      to[{v, h}] = static_cast<uint8_t>(place - colors_.begin());
    }
  }
}

InverseColorTable BuildInverseColorTable(const ColorTables& palette) {
  InverseColorTable entries{};
  InverseColorTable distances;
  distances.fill(255);
  // Runs downwards so that the lowest entry wins when several fall into one cell.
  for (int entry = kPaletteSize - 1; entry >= 0; --entry) {
    const int cell = ColorCell(palette[0][entry], palette[1][entry], palette[2][entry]);
    entries[cell] = static_cast<uint8_t>(entry);
    distances[cell] = 0;
  }

  // Sweeps both ways along one axis after the other. Each axis builds on the distances of the one
  // before, so they add up to the number of cell steps in red, green and blue together.
  for (const int step : kAxisSteps) {
    for (int first = 0; first < kColorCells; ++first) {
      // Lines start where the coordinate on this axis is 0. For step 32, cell 5 starts a line,
      // while cell 37 has coordinate 1 and is skipped.
      if (first / step % kCellsPerAxis != 0) continue;
      Sweep(entries, distances, first, step);
      Sweep(entries, distances, first + (kCellsPerAxis - 1) * step, -step);
    }
  }
  return entries;
}

void MapThroughInverseTable(const ConstColorPlanes& from, Plane to, LongPoint size,
                            const InverseColorTable& inverse) {
  const auto map = [&](uint8_t red, uint8_t green, uint8_t blue, uint8_t& index) {
    index = inverse[ColorCell(red, green, blue)];
  };
  LookUpEachSample(size, map, from[0], from[1], from[2], to);
}

void AccumulateColorHistogram(const ConstColorPlanes& from, ConstPlane mask, LongPoint size,
                              uint32_t increment, ColorHistogram& counts) {
  mask = MaskOrFull(mask);
  for (LongPoint at; at.v < size.v; ++at.v) {
    for (at.h = 0; at.h < size.h; ++at.h) {
      // Adds to what counts already holds, so several blocks can be gathered with different
      // weights.
      if (mask[at] >= 128) counts[ColorCell(from[0][at], from[1][at], from[2][at])] += increment;
    }
  }
}

ColorTables BuildAdaptivePalette(const ColorHistogram& counts, int colorCount) {
  // The braces set only the first element to 255 and the others to 0: entry 0 is white, and the
  // rest are black until they are filled.
  ColorTables palette{MapTable{255}, MapTable{255}, MapTable{255}};
  if (colorCount < 3) return palette;

  // Two entries are kept for white and black. With at most 254 boxes, the last entry stays black.
  std::vector<Box> boxes = CutIntoBoxes(counts, std::min(colorCount, kPaletteSize) - 2);
  std::ranges::stable_sort(boxes, {}, HueOrder);
  for (size_t i = 0; i < boxes.size(); ++i) {
    for (int axis = 0; axis < 3; ++axis) palette[axis][i + 1] = MedianValue(boxes[i][axis]);
  }
  return palette;
}

}  // namespace rows
