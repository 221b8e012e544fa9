#pragma once

#include <span>
#include <vector>

#include "pixels/masks/shape.h"

// It is drawn open until it is closed, and always filled as if it were closed.
class TPolygonShape : public TEdgeShape {
public:
  // Without the copy of the first point that closes it.
  std::span<const LongPoint> Points() const { return std::span(points_).first(points_.size() - isClosed_); }
  int PointCount() const { return static_cast<int>(Points().size()); }

  // These four are for open polygons. Two points always stay, so fewer may go than asked for.
  void AddPoint(LongPoint point) { ReplacePoints(0, {&point, 1}); }
  void SetLastPoint(LongPoint point);
  // False when none could go.
  bool RemoveLastPoint();
  // Takes `count` points off the end, and then adds the new ones.
  void ReplacePoints(int count, std::span<const LongPoint> added);
  void Close();

  LongRect GetSubpixelBounds() const override;
  void DrawOutline(MaskPort& port, const LongRect& clip) const override;

protected:
  void AddEdges(EdgeBuffer& edges) const override;

private:
  void ReplaceFrom(size_t first, std::span<const LongPoint> added);

  std::vector<LongPoint> points_;
  bool isClosed_ = false;
};

// The lasso's polygon, with a tail of points that are shown as small squares, the last one filled.
class TTrackedPolygonShape : public TPolygonShape {
public:
  std::span<const LongPoint> Tail() const { return tail_; }
  // Not when the tail ends with that point already.
  void AddTailPoint(LongPoint point);
  // The last one that equals it; false when there is none.
  bool RemoveTailPoint(LongPoint point);

  LongRect GetSubpixelBounds() const override;
  void DrawOutline(MaskPort& port, const LongRect& clip) const override;

protected:
  int OutlineMargin() const override { return 3; }

private:
  std::vector<LongPoint> tail_;
};
