/*
 * Turns cubic curves into chains of lines, for routines that frame and fill with straight edges.
 * Both ways in from a whole curve zoom it first and split it where it turns back on either axis;
 * the pieces are then halved until they are flat. The split has to come before the halving, since
 * the test against the clip looks only at the two ends of a part.
 */
#include "graphics/paths/curves.h"

#include <algorithm>
#include <cstdlib>

#include "foundation/geometry/subpixel.h"

namespace {

// Six halvings make at most 64 parts, and each adds at most two points.
constexpr int kMostHalvings = 6;

// The mean of the curve's points by these weights, which add up to `total`.
LongPoint Weighted(const CubicSegment& curve, const std::array<int, 4>& weights, int total) {
  // The sums take 64 bits, as eight times a coordinate may not fit in 32.
  int64_t v = total / 2;
  int64_t h = total / 2;
  for (size_t i = 0; i < curve.size(); ++i) {
    v += int64_t{curve[i].v} * weights[i];
    h += int64_t{curve[i].h} * weights[i];
  }
  return {static_cast<int32_t>(v / total), static_cast<int32_t>(h / total)};
}

// Whether a control point lies more than about a pixel from the chord.
bool IsBent(const CubicSegment& curve) {
  const LongPoint start = FromSubpixelFloor(curve[0]);
  const LongPoint end = FromSubpixelFloor(curve[3]);
  const LongPoint chord = end - start;
  const int length =
      std::max(std::abs(chord.v), std::abs(chord.h)) + std::min(std::abs(chord.v), std::abs(chord.h)) / 2;
  const auto strays = [&](LongPoint handle) {
    // The cross product is the distance from the chord times its length, so this compares the
    // distance with about 1. A part that begins and ends in one pixel has 0 on both sides and
    // counts as straight.
    return std::abs(int64_t{handle.h} * chord.v - int64_t{handle.v} * chord.h) > length;
  };
  return strays(FromSubpixelFloor(curve[1]) - start) || strays(FromSubpixelFloor(curve[2]) - end);
}

void FlattenPart(const CubicSegment& curve, const LongRect& clip, int halvings,
                 std::vector<LongPoint>& points) {
  const LongRect box = LongRect::FromPoints(curve[0], curve[3]);
  const bool isOutside =
      box.bottom < clip.top || box.top > clip.bottom || box.right < clip.left || box.left > clip.right;
  if (isOutside || !IsBent(curve)) return points.push_back(curve[3]);

  const LongPoint middle = Weighted(curve, {1, 3, 3, 1}, 8);
  if (halvings == 0) {
    points.insert(points.end(), {middle, curve[3]});
    return;
  }
  // De Casteljau's halves. Each new handle is worked out from the four original points, so that it
  // is rounded only once in a step.
  FlattenPart({curve[0], Weighted(curve, {1, 1, 0, 0}, 2), Weighted(curve, {1, 2, 1, 0}, 4), middle}, clip,
              halvings - 1, points);
  FlattenPart({middle, Weighted(curve, {0, 1, 2, 1}, 4), Weighted(curve, {0, 0, 1, 1}, 2), curve[3]}, clip,
              halvings - 1, points);
}

std::vector<LongPoint> ZoomedPolyline(CubicSegment curve, LongPoint zoom, const LongRect& pixelClip) {
  for (LongPoint& point : curve) point = ZoomPair(point, zoom);
  const std::vector<LongPoint> chain =
      SplitCurvesAtExtrema(SplitCurvesAtExtrema(curve, Orientation::kVertical), Orientation::kHorizontal);
  // Flattening leaves out the start of each piece, which is the end of the one before; only the
  // very first has to be put in here.
  std::vector<LongPoint> points{chain.front()};
  for (size_t i = 0; i + 3 < chain.size(); i += 3) {
    FlattenCurve({chain[i], chain[i + 1], chain[i + 2], chain[i + 3]}, ToSubpixel(pixelClip), points);
  }
  return points;
}

}  // namespace

void FlattenCurve(const CubicSegment& curve, const LongRect& clip, std::vector<LongPoint>& points) {
  FlattenPart(curve, clip, kMostHalvings, points);
}

void FrameCurve(MaskPort& port, const LongRect& clip, const CubicSegment& curve) {
  const LongRect area = IntersectLongRects(clip, port.Bounds());
  if (area.IsEmpty()) return;
  // A line that ends just outside can still set a pixel inside.
  FramePolyline(port, area, ZoomedPolyline(curve, port.Zoom(), area.InsetByPoint({-1, -1})), ZoomPoints::kNo);
}

void AddCurveEdges(EdgeBuffer& edges, const CubicSegment& curve) {
  // A part beside the bounds may become one line here, because the buffer moves crossings outside
  // to its nearest side anyway.
  edges.AddPolygonCrossings(ZoomedPolyline(curve, edges.Zoom(), edges.Bounds()), ZoomPoints::kNo);
}
