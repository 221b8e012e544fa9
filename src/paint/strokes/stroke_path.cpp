/*
 * Turns the points of a stroke into one path and calls the visitor at stops along it. CurveTo
 * takes a new point, decides between a straight line and a cubic, and cuts a cubic into short
 * pieces. LineTo walks a piece and asks the visitor at each stop how far it is to the next.
 * Because nextStop_ and travelled_ count from the start of the whole path, the spacing carries
 * over from piece to piece.
 */
#include "paint/strokes/stroke_path.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <utility>

namespace {

constexpr double kDegree = std::numbers::pi / 180;
// A right angle is meant as one.
constexpr double kSharpestBend = 88 * kDegree;
constexpr double kMostSuddenBend = 40 * kDegree;
constexpr double kPixelsPerPiece = 3;
// What adding up pieces may lose of a length.
constexpr double kLengthSlack = 1e-7;

double AngleBetween(RealPoint from, RealPoint to) {
  return std::atan2(CrossProduct(from, to), DotProduct(from, to));
}

// A hand that draws a curve bends it by degrees. Rounding a sudden turn would swing out in a hook.
bool IsCorner(double bend, double bendBefore) {
  // A bend that goes on in the direction of the last one is allowed that much more. 50 degrees
  // after 20 the same way is under the limit of 60 and stays curved; after 20 the other way the
  // limit is 40, and it is a corner.
  const double begun = bend * bendBefore > 0 ? std::abs(bendBefore) : 0;
  return std::abs(bend) > std::min(begun + kMostSuddenBend, kSharpestBend);
}

RealPoint TurnedBy(RealPoint point, double angle) {
  return point * std::cos(angle) + RealPoint{point.h, -point.v} * std::sin(angle);
}

RealPoint OnCubic(const std::array<RealPoint, 4>& p, double t) {
  const double s = 1 - t;
  return p[0] * (s * s * s) + p[1] * (3 * s * s * t) + p[2] * (3 * s * t * t) + p[3] * (t * t * t);
}

}  // namespace

LongPoint PixelAt(RealPoint place) {
  return Round({std::floor(place.v + kLengthSlack), std::floor(place.h + kLengthSlack)});
}

StrokePath::StrokePath(const PathPoint& start, Visitor visit)
    : visit_(std::move(visit)), end_(start), nextStop_(visit_(start, 0)) {}

void StrokePath::CurveTo(const PathPoint& point) {
  const PathPoint start = end_;
  const RealPoint chord = point.place - start.place;
  const double length = Length(chord);
  if (length == 0) return;

  const RealPoint before = std::exchange(lastChord_, chord);
  const RealPoint startHeading = std::exchange(heading_, Normalize(chord));
  const double bend = AngleBetween(before, chord);
  if (before == RealPoint{} || IsCorner(bend, std::exchange(lastBend_, bend))) return LineTo(point);

  // It ends as a circle through the last three points would. A short chord is mostly tremble, and has little
  // say.
  const double shorter = std::min(Length(before), length);
  // With a bend of 30 degrees, chords of 10 and 10 turn the end heading 15 degrees past the chord,
  // but chords of 10 and 30 only 7.5.
  heading_ = TurnedBy(heading_, bend * shorter / (Length(before) + length));
  const std::array<RealPoint, 4> cubic = {start.place,
                                          start.place + startHeading * (std::min(2 * shorter, length) / 3),
                                          point.place - heading_ * (length / 3), point.place};
  const int pieces = static_cast<int>(std::ceil(length / kPixelsPerPiece));
  for (int piece = 1; piece <= pieces; ++piece) {
    const double t = static_cast<double>(piece) / pieces;
    LineTo({OnCubic(cubic, t), std::lerp(start.pressure, point.pressure, t)});
  }
}

void StrokePath::StopAgain(double pressure) {
  end_.pressure = pressure;
  nextStop_ = travelled_ + visit_(end_, travelled_);
}

void StrokePath::LineTo(const PathPoint& point) {
  const RealPoint way = point.place - end_.place;
  const double length = Length(way);
  while (nextStop_ <= travelled_ + length + kLengthSlack) {
    // The slack lets in a stop just past the end, so t is held at 1.
    const double t = std::min((nextStop_ - travelled_) / length, 1.0);
    nextStop_ += visit_({end_.place + way * t, std::lerp(end_.pressure, point.pressure, t)}, nextStop_);
  }
  travelled_ += length;
  end_ = point;
}
