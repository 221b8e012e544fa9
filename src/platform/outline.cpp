/*
 * Records an outline as two lists, steps and their points, which a reader walks together; every
 * step added must bring exactly its own number of points.
 */
#include "platform/outline.h"

namespace platform {

void Outline::MoveTo(Point point) {
  steps_.push_back(Step::kMove);
  points_.push_back(point);
}

void Outline::LineTo(Point point) {
  steps_.push_back(Step::kLine);
  points_.push_back(point);
}

void Outline::CurveTo(Point firstControl, Point secondControl, Point end) {
  steps_.push_back(Step::kCurve);
  points_.insert(points_.end(), {firstControl, secondControl, end});
}

void Outline::Append(const Outline& other, Point offset) {
  steps_.insert(steps_.end(), other.steps_.begin(), other.steps_.end());
  for (const Point point : other.points_) points_.push_back(point + offset);
}

BasicRect<double> Outline::Bounds() const {
  if (points_.empty()) return {};
  // Starts at the first point, not at an empty rectangle, so the origin is not drawn in.
  auto bounds = BasicRect<double>::At(points_.front(), {});
  for (const Point point : points_) bounds = bounds.Union(BasicRect<double>::At(point, {}));
  return bounds;
}

}  // namespace platform
