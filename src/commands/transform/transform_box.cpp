/*
 * Shows a quadrilateral with its handles over an image and tells what a point hits. The corners
 * are stored in image pixels; CornersInView converts them anew for each use, so the box follows
 * the zoom. Handles() is the common source of places for hit testing, drawing and the repaint
 * area. Changes to corners, handles or visibility end in Update. What Draw paints has to fit into
 * what Area reports, so sizes and margins there belong together.
 */
#include "commands/transform/transform_box.h"

#include <algorithm>
#include <cmath>

#include "codes/commands/transform.h"
#include "document/view/image_view.h"
#include "graphics/drawing/smooth_shapes.h"
#include "platform/look.h"

namespace {

// All in the view's pixels.
constexpr double kHandleReach = 12;
// Serves both as the distance of a rotation handle from its corner and as its reach, so the reach
// extends to the corner itself.
constexpr double kRotationOffset = 20;
constexpr int kHandleRadius = 5;
constexpr int kRotationHandleRadius = 7;
// An edge is drawn and repainted in stretches of this length, so that it costs by its length.
constexpr double kStretchLength = 96;
// Covers half of the widest line, 1.5, and the rounding of its ends.
constexpr int kEdgeMargin = 3;

RealPoint QuarterTurned(RealPoint vector) {
  return {vector.h, -vector.v};
}

bool IsWithinReach(RealPoint distance, double reach) {
  const auto [lesser, greater] = std::minmax({std::abs(distance.v), std::abs(distance.h)});
  // Estimates the length without a root and never too short: {6, 8} counts as 11 instead of 10.
  // Diagonally the reach is therefore a little smaller.
  return greater + lesser / 2 < reach;
}

LongRect SquareAround(RealPoint centre, int radius) {
  return LongRect::At(Round(centre), {}).InsetByPoint({-radius, -radius});
}

int NearestCorner(const RealQuad& corners, RealPoint place) {
  const auto distance = [=](RealPoint corner) { return LengthSquared(corner - place); };
  return static_cast<int>(std::ranges::min_element(corners, {}, distance) - corners.begin());
}

// Calls `use(from, to, bounds)` for the stretches of the outline that come near `seen`.
void ForEachStretch(const RealQuad& quad, const LongRect& seen, auto use) {
  for (int edge = 0; edge < 4; ++edge) {
    const RealPoint whole = quad[CornerAfter(edge)] - quad[edge];
    // At least one stretch, even for an edge without length. An edge of 200 gets three of about
    // 67.
    const int count = static_cast<int>(Length(whole) / kStretchLength) + 1;
    for (int index = 0; index < count; ++index) {
      const RealPoint from = quad[edge] + whole * (1.0 * index / count);
      const RealPoint to = quad[edge] + whole * ((index + 1.0) / count);
      const LongRect bounds =
          LongRect::FromPoints(Round(from), Round(to)).InsetByPoint({-kEdgeMargin, -kEdgeMargin});
      if (bounds.Overlaps(seen)) use(from, to, bounds);
    }
  }
}

}  // namespace

TTransformBox::TTransformBox(TImageView& view, const RealQuad& corners, BoxHandles handles)
    : TImageOverlay(view), corners_(corners), handles_(handles) {
  Update();
}

bool TTransformBox::TrySetCorners(const RealQuad& corners) {
  // A refused quad leaves the box as it was.
  if (IsQuadTooLarge(corners)) return false;
  corners_ = corners;
  Update();
  return true;
}

void TTransformBox::SetHandles(BoxHandles handles) {
  handles_ = handles;
  Update();
}

void TTransformBox::SetVisible(bool visible) {
  visible_ = visible;
  Update();
}

LongRect TTransformBox::BoundsInView() const {
  return QuadBounds(RoundQuad(CornersInView())).InsetByPoint({-kHandleRadius, -kHandleRadius});
}

BoxHit TTransformBox::HitTest(LongPoint point) const {
  const RealPoint place = ToRealPoint(point);
  const RealQuad corners = CornersInView();
  const bool isInside = QuadContains(corners, place);
  const double toMiddle = Length(place - QuadCentre(corners));
  // The first match wins, so the order in which Handles() lists them decides between handles that
  // overlap.
  for (const auto& [hit, centre] : Handles()) {
    // The middle of a box moves it, however small that is.
    if (isInside && toMiddle < Length(place - centre)) continue;
    if (IsWithinReach(place - centre, hit.kind == BoxHit::kRotation ? kRotationOffset : kHandleReach))
      return hit;
  }
  if (!isInside) return {};
  // The nearest corner is passed along so that CursorFor can choose a direction.
  const bool onlyTurns = handles_.rotation && !handles_.corners && !handles_.edges;
  return onlyTurns ? BoxHit{BoxHit::kRotation, NearestCorner(corners, place)} : BoxHit{BoxHit::kInside};
}

// Meant for hits on handles: any kind besides rotation and edge is treated as a corner. The index
// is added to the first cursor number, so the four scaling cursors and the eight turning ones must
// each be numbered in a row.
CursorNumber TTransformBox::CursorFor(BoxHit hit) const {
  const RealPoint corner = corners_[hit.index];
  if (hit.kind == BoxHit::kRotation) return kCursorTurn + OctantIndex(corner - QuadCentre(corners_));
  // An edge is pulled across its own direction, a corner along the diagonal.
  return kCursorScale + ScaleCursorIndex(hit.kind == BoxHit::kEdge
                                             ? QuarterTurned(corners_[CornerAfter(hit.index)] - corner)
                                             : corner - corners_[CornerAfter(hit.index, 2)]);
}

Region TTransformBox::Area() const {
  if (!visible_) return {};
  // Not only what is seen: scrolling brings in the rest.
  const RealQuad corners = CornersInView();
  // Grown by one so that a flat quadrilateral still has an area for its stretches to overlap.
  const LongRect all = QuadBounds(RoundQuad(corners)).InsetByPoint({-1, -1});
  std::vector<LongRect> rects;
  ForEachStretch(corners, all,
                 [&](RealPoint, RealPoint, const LongRect& bounds) { rects.push_back(bounds); });
  for (const Handle& handle : Handles())
    rects.push_back(SquareAround(handle.place, kRotationHandleRadius + 1));
  return Region(rects);
}

void TTransformBox::Draw(GraphicsPort& port, const LongRect& area) {
  const RGB16Color light = ToRGB16Color(platform::look::kField);
  const RGB16Color accent = ToRGB16Color(platform::look::kAccent);
  // The wide light line is finished all round before the narrow accent goes on top; otherwise the
  // start of one stretch would cover the accent of the last. Handles follow, over the lines.
  for (const auto& [width, color] : {std::pair{3.0, light}, std::pair{1.6, accent}}) {
    ForEachStretch(CornersInView(), area, [&](RealPoint from, RealPoint to, const LongRect&) {
      DrawSmoothLine(port, from, to, width, color);
    });
  }
  for (const auto& [hit, place] : Handles()) {
    const bool turns = hit.kind == BoxHit::kRotation;
    const int radius = turns ? kRotationHandleRadius : kHandleRadius;
    const auto fill = [&](int size, RGB16Color color) {
      // A corner radius equal to the square's radius makes a disc.
      FillRoundedRect(port, SquareAround(place, size), turns ? size : 1, color);
    };
    if (turns) fill(radius, light);
    fill(turns ? radius - 1 : radius, accent);
    // Rotation handles become an accent ring from 3 to 6 with a light rim at 7, the others a
    // square with a border of one pixel.
    fill(turns ? radius - 4 : radius - 1, light);
  }
}

RealQuad TTransformBox::CornersInView() const {
  RealQuad corners = corners_;
  for (RealPoint& corner : corners) corner = View()->GetZoom().ImageToViewReal(corner);
  return corners;
}

std::vector<TTransformBox::Handle> TTransformBox::Handles() const {
  const RealQuad corners = CornersInView();
  const auto edge = [&](int index) { return corners[CornerAfter(index)] - corners[index]; };
  std::vector<Handle> handles;
  for (int index = 0; handles_.corners && index < 4; ++index) {
    handles.push_back({{BoxHit::kCorner, index}, corners[index]});
  }
  for (int index = 0; handles_.edges && index < 4; ++index) {
    handles.push_back({{BoxHit::kEdge, index}, corners[index] + edge(index) * 0.5});
  }
  // In an unmirrored quadrilateral the inside lies a clockwise quarter turn from each edge, in a
  // mirrored one the other way.
  const double inward = IsQuadMirrored(corners) ? -1 : 1;
  for (int index = 0; handles_.rotation && index < 4; ++index) {
    // Edge and inward normal are equally long, so their sum points inward at 45 degrees. For the
    // top left corner of an upright box the handle ends up about 14 pixels above and 14 left.
    const RealPoint diagonal = Normalize(edge(index) + QuarterTurned(edge(index)) * inward);
    handles.push_back({{BoxHit::kRotation, index}, corners[index] - diagonal * kRotationOffset});
  }
  return handles;
}

int ScaleCursorIndex(RealPoint direction) {
  // Less than a quarter is within about 14 degrees of the axis. Signs matter only for the
  // diagonals, as a double arrow looks the same both ways: {100, 200} and {-100, -200} both give
  // 2.
  if (std::abs(direction.h) < std::abs(direction.v) / 4) return 0;
  if (std::abs(direction.v) < std::abs(direction.h) / 4) return 1;
  return (direction.v < 0) == (direction.h < 0) ? 2 : 3;
}

int OctantIndex(RealPoint direction) {
  const auto [v, h] = direction;
  if (std::abs(v) < std::abs(h) / 4) return h > 0 ? 0 : 4;
  if (std::abs(h) < std::abs(v) / 4) return v > 0 ? 2 : 6;
  // What is left is diagonal: {50, 100} gives 1, {-50, -100} gives 5. A direction of zero also
  // ends here, with 1.
  if (v >= 0) return h >= 0 ? 1 : 3;
  return h > 0 ? 7 : 5;
}
