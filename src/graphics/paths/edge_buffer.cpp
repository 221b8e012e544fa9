/*
 * Finds which samples of a grid lie inside a set of outlines, by listing for each row of samples
 * where the outlines cross it. All outlines are added first and then resolved once by a fill rule,
 * which replaces the crossings of a row by sorted borders: the inside begins at the first, ends at
 * the second, and so on. The coverage and the test for a uniform area read borders, so they must
 * come after that step.
 */
#include "graphics/paths/edge_buffer.h"

#include <algorithm>

#include "graphics/paths/segment_steps.h"

namespace {

void ResolveRow(std::vector<int32_t>& crossings, FillRule rule) {
  std::ranges::sort(crossings);
  std::vector<int32_t> borders;
  int winding = 0;
  for (const int32_t crossing : crossings) {
    const int before = winding;
    winding += crossing & 1 ? 1 : -1;
    // Downward crossings at 2 and 4 and upward ones at 6 and 9 wind to 1, 2, 1, 0. This rule keeps
    // 2 and 9; the other keeps all four.
    if (rule == FillRule::kNonZero && before != 0 && winding != 0) continue;
    // Two borders in one place enclose nothing, so they cancel.
    if (!borders.empty() && borders.back() == crossing >> 1) {
      borders.pop_back();
    } else {
      borders.push_back(crossing >> 1);
    }
  }
  crossings = std::move(borders);
}

// From sample `begin` up to sample `end`.
void AddSpan(uint8_t* coverage, int begin, int end, int samples) {
  const int first = begin / samples;
  const int last = (end - 1) / samples;
  // With 4 samples to a pixel, the span from 3 to 9 first gives 4, 4, 4 and then loses 3 at both
  // ends: 1, 4, 1.
  for (int i = first; i <= last; ++i) coverage[i] += samples;
  coverage[first] -= begin - first * samples;
  coverage[last] -= (last + 1) * samples - end;
}

}  // namespace

EdgeBuffer::EdgeBuffer(const LongRect& pixels, LongPoint samples)
    : bounds_(ZoomPair(pixels, samples)), samples_(samples), rows_(bounds_.Height()) {}

void EdgeBuffer::AddPolygonCrossings(std::span<const LongPoint> points, ZoomPoints zoom) {
  // Moved so that the middles of the samples lie on the boundaries.
  const auto place = [&](LongPoint point) {
    return (zoom == ZoomPoints::kYes ? ZoomPair(point, samples_) : point) +
           LongPoint{kSubpixelsPerPixel / 2, kSubpixelsPerPixel / 2};
  };
  // The last point is not joined to the first, so an outline may come in several calls, which must
  // close it between them.
  for (size_t i = 1; i < points.size(); ++i) {
    const int runsDown = points[i].v > points[i - 1].v;
    ForEachBoundaryPassed(place(points[i - 1]), place(points[i]), Orientation::kVertical, bounds_.top,
                          bounds_.bottom, [&](int32_t row, int32_t column) {
                            // An edge beside the area still counts, at the nearest side; without
                            // it the winding inside would be wrong.
                            const int32_t distance =
                                std::clamp(column, bounds_.left, bounds_.right) - bounds_.left;
                            rows_[row - bounds_.top].push_back(2 * distance + runsDown);
                          });
  }
}

void EdgeBuffer::ResolveEdgeCrossings(FillRule rule) {
  for (std::vector<int32_t>& crossings : rows_) ResolveRow(crossings, rule);
}

void EdgeBuffer::AccumulateEdgeCoverage(uint8_t* coverage, ptrdiff_t rowBytes, const LongRect& pixels) const {
  const LongRect area = ZoomPair(pixels, samples_);
  for (int32_t v = std::max(area.top, bounds_.top); v < std::min(area.bottom, bounds_.bottom); ++v) {
    const std::vector<int32_t>& borders = rows_[v - bounds_.top];
    for (size_t i = 0; i + 1 < borders.size(); i += 2) {
      const int begin = std::max(borders[i] + bounds_.left - area.left, 0);
      const int end = std::min(borders[i + 1] + bounds_.left - area.left, area.Width());
      // Only adds, so the caller provides the starting values. A full pixel gains `samples_.h *
      // samples_.v`, which must fit in its byte.
      if (begin < end) AddSpan(coverage + (v - area.top) / samples_.v * rowBytes, begin, end, samples_.h);
    }
  }
}

std::optional<bool> EdgeBuffer::IsAllInside(const LongRect& pixels) const {
  const LongRect area = ZoomPair(pixels, samples_) - bounds_.TopLeft();
  std::optional<bool> common;
  // The rows are not clipped here, so the pixels must lie between the top and bottom of the
  // buffer.
  for (int32_t v = area.top; v < area.bottom; ++v) {
    const std::vector<int32_t>& borders = rows_[v];
    const auto next = std::ranges::upper_bound(borders, area.left);
    const bool isInside = (next - borders.begin()) % 2 == 1 && next != borders.end();
    // A border between the two sides, or a row unlike those before it, makes the area mixed. An
    // empty `common` equals neither value, so the first row passes.
    if ((next != borders.end() && *next < area.right) || common == !isInside) return std::nullopt;
    common = isInside;
  }
  return common;
}
