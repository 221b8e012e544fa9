#pragma once

#include <functional>

#include "foundation/geometry/real_geometry.h"

struct PathPoint {
  RealPoint place;      // in the image; the middle of the first pixel is {0.5, 0.5}
  double pressure = 1;  // from 0 to 1
};

// The pixel that holds a place.
LongPoint PixelAt(RealPoint place);

// Joins the points that the hand has passed by a smooth curve, and walks along that in steps. It never waits
// for a later point, so the paint reaches the pointer. Points on a straight line give the same steps however
// many they are, and a sharp or sudden turn stays a corner.
class StrokePath {
public:
  // Is told of each stop and how far along the path that lies, and answers the distance to the next.
  using Visitor = std::function<double(const PathPoint& point, double travelled)>;

  // The start is the first stop.
  StrokePath(const PathPoint& start, Visitor visit);

  void CurveTo(const PathPoint& point);
  // One more stop at the end of the path, with this pressure from now on.
  void StopAgain(double pressure);

  const PathPoint& End() const { return end_; }

private:
  void LineTo(const PathPoint& point);

  Visitor visit_;
  PathPoint end_;
  double travelled_ = 0;
  double nextStop_;
  RealPoint lastChord_;  // between the last two points
  double lastBend_ = 0;  // from the chord before that one
  RealPoint heading_;    // of the curve at its end; of length 1
};
