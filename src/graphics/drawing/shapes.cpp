/*
 * Works out which pixels belong to lines, ovals, polygons and outlines, and returns them as
 * regions without drawing. Apart from RegionOutline, each function feeds rectangles to a
 * RegionBuilder, which cuts them to a limit and joins them at the end, so overlapping pieces do no
 * harm. Lines and oval outlines place the nib with its top left on each point of a path. Filled
 * ovals and polygons instead test the centres of the pixels, row by row.
 */
#include "graphics/drawing/shapes.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>
#include <vector>

namespace {

// Collects the parts of a shape that lie inside a limit.
class RegionBuilder {
public:
  explicit RegionBuilder(const LongRect& limit) : limit_(limit) {}

  void Add(const LongRect& rect) {
    if (rect.Overlaps(limit_)) rects_.push_back(rect.Intersect(limit_));
  }
  // The pixels of a row whose centres lie between two places.
  void AddRun(int32_t v, double left, double right) {
    // A centre on the left place counts and one on the right does not, so runs that share a place
    // do not overlap. From 1.6 to 6.4, the bounds become 2 and 6, which are columns 2 to 5.
    Add({v, int32_t(std::ceil(left - 0.5)), v + 1, int32_t(std::ceil(right - 0.5))});
  }
  Region Finish() const { return Region(rects_); }

private:
  LongRect limit_;
  std::vector<LongRect> rects_;
};

// The first and last column, counted from its start, that a line has in one of its rows. The line goes
// `rows` down and `columns` sideways.
std::pair<int64_t, int64_t> ColumnsOfLine(int64_t row, int64_t rows, int64_t columns) {
  if (rows == 0) return {0, columns};
  if (columns <= rows) {
    // Rounds row * columns / rows to the nearest column, halves upwards, in whole numbers.
    const int64_t nearest = (2 * row * columns + rows) / (2 * rows);
    return {nearest, nearest};
  }
  // The first column at or after (r - 0.5) * columns / rows. For 2 rows and 6 columns, rows 1 and
  // 2 start at 9 / 4 = 2 and 21 / 4 = 5, so the runs are 0 to 1, 2 to 4 and 5 to 6. Each ends just
  // before the next begins, which leaves no gap.
  const auto firstOf = [&](int64_t r) { return ((2 * r - 1) * columns + 2 * rows - 1) / (2 * rows); };
  return {row == 0 ? 0 : firstOf(row), row == rows ? columns : firstOf(row + 1) - 1};
}

// Calls `plot` for the points of a quarter oval around zero, by the midpoint algorithm.
template <typename Plot>
void WalkQuarterOval(LongPoint radius, Plot plot) {
  const double across = double(radius.h) * radius.h;
  const double down = double(radius.v) * radius.v;
  LongPoint at{radius.v, 0};
  plot(at);

  // The oval's equation at the midpoint between the two possible next points, negative inside. The
  // steps below update it by differences instead of computing it anew. This loop always moves
  // sideways and falls when the midpoint is not inside. With a radius of {2, 3} it plots {2, 0},
  // {2, 1} and {1, 2}.
  double error = down - across * radius.v + across / 4;
  while (down * (at.h + 1) < across * (at.v - 0.5)) {
    const bool falls = error >= 0;
    error += down * (2.0 * at.h + 3) + (falls ? across * (2 - 2.0 * at.v) : 0);
    at += LongPoint{falls ? -1 : 0, 1};
    plot(at);
  }

  // From here the curve is steep, so each step goes up one row and the test decides about the
  // column. The example ends at {0, 3}.
  error = down * (at.h + 0.5) * (at.h + 0.5) + across * (at.v - 1) * (at.v - 1) - across * down;
  while (at.v > 0) {
    const bool widens = error < 0;
    error += across * (3 - 2.0 * at.v) + (widens ? 2 * down * (at.h + 1) : 0);
    at += LongPoint{-1, widens ? 1 : 0};
    plot(at);
  }

  // A flat oval reaches its axis before its tip.
  while (at.h < radius.h) plot(at += LongPoint{0, 1});
}

struct Crossing {
  double h;
  int winding;
};

// From left to right.
std::vector<Crossing> CrossingsOfRow(std::span<const LongPoint> corners, int32_t v) {
  std::vector<Crossing> crossings;
  // Starting from the last corner closes the polygon. There must be at least one.
  LongPoint from = corners.back();
  for (const LongPoint to : corners) {
    // Only edges that pass the centre of the row count. Level edges drop out, so the division is
    // never by zero, and a corner shared by two edges is not counted twice.
    if ((from.v <= v) != (to.v <= v)) {
      const double h = from.h + (v + 0.5 - from.v) * (double(to.h) - from.h) / (double(to.v) - from.v);
      crossings.push_back({h, to.v > from.v ? 1 : -1});
    }
    from = to;
  }
  std::ranges::sort(crossings, {}, &Crossing::h);
  return crossings;
}

}  // namespace

Region LineRegion(LongPoint from, LongPoint to, LongPoint nib, const LongRect& limit) {
  // Going down, or right in a level line, makes a line cover the same pixels whichever end it
  // starts from.
  if (std::pair(to.v, to.h) < std::pair(from.v, from.h)) std::swap(from, to);
  const int64_t rows = int64_t{to.v} - from.v;
  const int64_t columns = std::abs(int64_t{to.h} - from.h);
  const int direction = to.h < from.h ? -1 : 1;

  RegionBuilder builder(limit);
  // Starts above the limit by the nib's height, since the nib reaches down from there. Rows
  // outside are skipped, so a very long line costs no more than the visible part.
  for (int32_t v = std::max(from.v, limit.top - nib.v); v <= to.v && v < limit.bottom; ++v) {
    const auto [first, last] = ColumnsOfLine(int64_t{v} - from.v, rows, columns);
    const LongRect path = LongRect::FromPoints({v, int32_t(from.h + direction * first)},
                                               {v, int32_t(from.h + direction * last)});
    builder.Add(path.PlusSides(LongRect::OfSize(nib)));
  }
  return builder.Finish();
}

Region OvalRegion(const LongRect& rect, const LongRect& limit) {
  const LongRect visible = IntersectLongRects(rect, limit);
  const double radiusV = rect.Height() / 2.0;
  const double radiusH = rect.Width() / 2.0;

  RegionBuilder builder(visible);
  for (int32_t v = visible.top; v < visible.bottom; ++v) {
    // From -1 to 1 between the top and bottom edges. A row's centre lies strictly between them, so
    // the root is of a positive number. In an oval of 5 x 8, row 0 has height -0.8 and reach 4 *
    // 0.6 = 2.4.
    const double height = (v + 0.5 - rect.top - radiusV) / radiusV;
    const double reach = radiusH * std::sqrt(1 - height * height);
    builder.AddRun(v, rect.left + radiusH - reach, rect.left + radiusH + reach);
  }
  return builder.Finish();
}

Region OvalOutline(const LongRect& rect, LongPoint nib, const LongRect& limit) {
  const LongRect path = rect.MinusSides(LongRect::OfSize(nib));
  // The nib does not fit into the rectangle, so the outline is the full oval.
  if (!path.IsValid()) return OvalRegion(rect, limit);
  // The walk below takes as many steps as the radius asks for, whatever the limit, so a shape out
  // of sight is dropped first.
  if (!rect.Overlaps(limit)) return {};

  // Where the path has no middle pixel, its halves have a centre each, so that it touches all four sides.
  const LongPoint radius{path.Height() / 2, path.Width() / 2};
  // For a path of {0, 0, 4, 7} and a radius of {2, 3} this is {2, 3, 2, 4}: one middle row, but
  // the two middle columns 3 and 4.
  const LongRect centers = path.InsetByPoint(radius);
  RegionBuilder builder(limit);
  WalkQuarterOval(radius, [&](LongPoint at) {
    const LongRect corners = centers.InsetByPoint(-at);
    for (const int32_t v : {corners.top, corners.bottom}) {
      for (const int32_t h : {corners.left, corners.right}) builder.Add(LongRect::At({v, h}, nib));
    }
  });
  return builder.Finish();
}

Region PolygonRegion(std::span<const LongPoint> corners) {
  if (corners.empty()) return {};
  LongRect bounds = LongRect::At(corners.front(), {});
  for (const LongPoint corner : corners) bounds = bounds.Union(LongRect::At(corner, {}));

  RegionBuilder builder(bounds);
  for (int32_t v = bounds.top; v < bounds.bottom; ++v) {
    int winding = 0;
    double left = 0;
    // A run opens where the winding leaves 0 and ends where it returns to 0, so parts wound twice
    // stay filled. The polygon is closed, so its crossings cancel out and no run stays open.
    for (const Crossing& crossing : CrossingsOfRow(corners, v)) {
      if (winding == 0) left = crossing.h;
      winding += crossing.winding;
      if (winding == 0) builder.AddRun(v, left, crossing.h);
    }
  }
  return builder.Finish();
}

Region RegionOutline(const Region& region, LongPoint thickness) {
  Region inside = region;
  // The second step works on the result of the first. At an inward bend, a pixel whose neighbour
  // fell out in the vertical step falls out in the horizontal one, which keeps the corner of the
  // outline closed.
  for (const LongPoint step : {LongPoint{thickness.v, 0}, LongPoint{0, thickness.h}}) {
    inside &= inside.MovedBy(step) & inside.MovedBy(-step);
  }
  return region - inside;
}
