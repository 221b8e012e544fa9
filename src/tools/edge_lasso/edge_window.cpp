/*
 * Finds the cheapest way between two pixels within a piece of the image. CenterOn loads the
 * samples and clears the nodes, Stamp lowers the weight of pixels near the mouse's trail, and
 * FindPath searches among the pixels that were stamped. Each node keeps its gradient, weight and
 * pass count until the next CenterOn, so repeated searches measure a pixel only once. A node's
 * cost and direction count only if it bears the current search number.
 */
#include "tools/edge_lasso/edge_window.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace {

// A gradient is measured over so many pixels to each side.
constexpr int kGradientReach = 2;
// More than any step costs, so that a bucket never holds two costs.
constexpr int kBucketCount = 2048;
// Nodes store an index into this table, and FindPath subtracts the same step to walk back.
constexpr LongPoint kSteps[] = {{-1, -1}, {-1, 0}, {-1, 1}, {0, -1}, {0, 1}, {1, -1}, {1, 0}, {1, 1}};

// Flat in the middle, then rising to 252, which stays below kBlocked. A width of 10 gives 192 up
// to offset 3, about 200 at 4 and 252 at 10.
std::vector<uint8_t> CorridorProfile(int brushWidth) {
  const int flat = brushWidth > 3 ? 3 : brushWidth - 1;
  std::vector<uint8_t> profile;
  for (int offset = 0; offset <= brushWidth; ++offset) {
    profile.push_back(uint8_t(float(std::max(offset - flat, 0)) * (60.0f / float(brushWidth - flat)) + 192));
  }
  return profile;
}

// With a threshold of 10, a straight step costs 1024 on flat ground and 4 from a gradient of 1600
// on; a diagonal one costs 1434 and 246. After weighting that leaves 3 to 1411, so a step always
// costs something and stays below kBucketCount.
int StepCost(int gradient, int threshold, LongPoint step) {
  const double edge = std::min(std::sqrt(gradient), 4.0 * threshold);
  const double cost = (1024 - 420 * std::sqrt(edge / (4 * threshold))) * (step.v && step.h ? 1.4 : 1);
  return int(cost - (edge > threshold ? 600 : 0) + 0.5);
}

// Across the border to the left of the plane's first pixel, over four rows.
int BorderSlope(ConstPlane at) {
  int sum = 0;
  for (const auto& [row, weight] : {std::pair{-2, 1}, {-1, 2}, {0, 2}, {1, 1}}) {
    // Even ground gives 0. A jump by 10 right at the border gives 80 - 10 = 70 in each row, and
    // 420 with the weights, which add up to 6.
    sum += weight * (at[{row, -2}] - 8 * at[{row, -1}] + 8 * at[{row, 0}] - at[{row, 1}]);
  }
  return sum;
}

int PixelSlope(ConstPlane at) {
  return at[{0, -2}] - 8 * at[{0, -1}] + 8 * at[{0, 1}] - at[{0, 2}];
}

// Transposing swaps rows and columns, so one function measures both directions. Even at full
// contrast the sum of squares fits into an int.
int SquaredSlope(int (*slope)(ConstPlane), ConstPlane at) {
  const int across = slope(at), down = slope(at.Transposed());
  return across * across + down * down;
}

LongPoint NearestPixelIn(const LongRect& area, LongPoint point) {
  return area.PlusSides({0, 0, -1, -1}).Pin(point);
}

}  // namespace

// The sizes are read from image_, as the parameter has been moved from by then. An image smaller
// than the window shrinks it.
EdgeWindow::EdgeWindow(EdgeImage image, int size, int edgeThreshold, int brushWidth)
    : image_(std::move(image)),
      size_{std::min(size, image_.size.v), std::min(size, image_.size.h)},
      edgeThreshold_(edgeThreshold),
      profile_(CorridorProfile(brushWidth)),
      samples_(size_t(size_.v * size_.h * image_.channelCount)) {}

void EdgeWindow::CenterOn(LongPoint point) {
  // Shifts the window back into the image: with a size of 64 in an image of 300, the point (10,
  // 290) gives the origin (0, 236).
  origin_ = LongRect::OfSize(image_.size - size_).Pin(point - LongPoint{size_.v / 2, size_.h / 2});
  const LongRect area = LongRect::At(origin_, size_);
  // The margin lets gradients read their neighbours without leaving the samples.
  searchArea_ = area.InsetByPoint({kGradientReach, kGradientReach});
  // Must come before the planes are set up, as the number of nodes is also the size of a channel's
  // plane.
  nodes_.assign(size_t(size_.v * size_.h), {});
  std::vector<Plane> channels;
  for (int channel = 0; channel < image_.channelCount; ++channel)
    channels.push_back({&samples_[channel * nodes_.size()], size_.h});
  image_.load(area, channels);
}

// The point must lie in the window; nothing here checks it.
size_t EdgeWindow::IndexOf(LongPoint point) const {
  return size_t((point.v - origin_.v) * size_.h + point.h - origin_.h);
}

ConstPlane EdgeWindow::SamplesAt(int channel, LongPoint point) const {
  return {&samples_[channel * nodes_.size() + IndexOf(point)], size_.h};
}

int EdgeWindow::GradientAt(LongPoint point) {
  int32_t& gradient = nodes_[IndexOf(point)].gradient;
  if (gradient >= 0) return gradient;
  for (int channel = 0; channel < image_.channelCount; ++channel) {
    // The strongest channel decides. The shift brings the root close to the jump in levels: 10
    // gives 420 squared >> 11 = 86, root 9.3, and 11 gives 104, root 10.2, which passes a
    // threshold of 10.
    gradient = std::max(gradient, SquaredSlope(BorderSlope, SamplesAt(channel, point)) >> 11);
  }
  return gradient;
}

LongPoint EdgeWindow::Snap(LongPoint point) const {
  const LongRect measurable = LongRect::OfSize(image_.size).InsetByPoint({kGradientReach, kGradientReach});
  const LongRect square = LongRect::At(point - LongPoint{2, 2}, {5, 5}).Intersect(measurable);
  // Near the window's border the point stays as it is, rather than being judged by half a square.
  if (!searchArea_.ContainsRect(square)) return point;

  int strongest = 0;
  for (LongPoint at = square.TopLeft(); at.v < square.bottom; ++at.v) {
    for (at.h = square.left; at.h < square.right; ++at.h) {
      for (int channel = 0; channel < image_.channelCount; ++channel) {
        const int strength = SquaredSlope(PixelSlope, SamplesAt(channel, at)) >> 7;
        // Among equals the first found wins, and on even ground the point does not move.
        if (strength <= strongest) continue;
        strongest = strength;
        point = at;
      }
    }
  }
  return point;
}

void EdgeWindow::Stamp(LongPoint from, LongPoint to) {
  // A line without length would divide by zero below.
  if (from == to) return;
  const LongPoint line = to - from;
  const double scale = double(profile_.size() - 1) / std::hypot(line.v, line.h);
  // Lengthens the line by the brush width at both ends, so that corridors overlap at corners. For
  // the line (3, 4) and a width of 10 the scale is 2, which adds (6, 8).
  const LongPoint beyond = {int32_t(line.v * scale), int32_t(line.h * scale)};
  for (const Orientation along : {Orientation::kVertical, Orientation::kHorizontal}) {
    StampAcross(from - beyond, to + beyond, along);
  }
}

void EdgeWindow::StampAcross(LongPoint from, LongPoint to, Orientation along) {
  const Orientation across =
      along == Orientation::kVertical ? Orientation::kHorizontal : Orientation::kVertical;
  const LongPoint line = to - from;
  if (line.Coordinate(along) == 0) return;

  const int reach = int(profile_.size()) - 1;
  const int32_t first = NearestPixelIn(searchArea_, from).Coordinate(along);
  const int32_t last = NearestPixelIn(searchArea_, to).Coordinate(along);
  for (int32_t place = std::min(first, last); place <= std::max(first, last); ++place) {
    // Multiplied before dividing, and in 64 bits, so that neither precision nor range is lost.
    // From (0, 0) to (10, 5), row 4 has its middle at 4 * 5 / 10 = 2.
    const int64_t middle = from.Coordinate(across) + int64_t{place - from.Coordinate(along)} *
                                                         line.Coordinate(across) / line.Coordinate(along);
    for (int offset = -reach; offset <= reach; ++offset) {
      LongPoint cell;
      cell.Coordinate(along) = place;
      cell.Coordinate(across) = int32_t(middle + offset);
      if (!searchArea_.ContainsPoint(cell)) continue;
      uint8_t& weight = nodes_[IndexOf(cell)].weight;
      // Where lines overlap the lower weight stays, so a new line never makes a pixel dearer.
      weight = std::min(weight, profile_[size_t(std::abs(offset))]);
    }
  }
}

// Dijkstra's search over a ring of buckets. A node that has found a cheaper way stays in its old bucket too,
// and is passed over there.
bool EdgeWindow::Search(LongPoint start, LongPoint target) {
  std::vector<std::vector<LongPoint>> buckets(kBucketCount);
  size_t waiting = 0;
  // A new number makes the costs of earlier searches void without clearing the nodes.
  ++search_;
  const auto offer = [&](LongPoint point, int32_t cost, uint8_t direction) {
    Node& node = nodes_[IndexOf(point)];
    if (node.search == search_ && node.cost <= cost) return;
    node.cost = cost;
    node.search = search_;
    node.direction = direction;
    node.expanded = false;
    buckets[size_t(cost % kBucketCount)].push_back(point);
    ++waiting;
  };

  offer(start, 0, 0);
  for (int32_t cost = 0; waiting > 0; ++cost) {
    for (auto& bucket = buckets[size_t(cost % kBucketCount)]; !bucket.empty(); --waiting) {
      const LongPoint point = bucket.back();
      bucket.pop_back();
      // Buckets are emptied in order of cost, so the first time the target comes up its way is the
      // cheapest.
      if (point == target) return true;
      if (std::exchange(nodes_[IndexOf(point)].expanded, true)) continue;
      for (uint8_t direction = 0; direction < std::size(kSteps); ++direction) {
        const LongPoint next = point + kSteps[direction];
        const Node& node = nodes_[IndexOf(next)];
        // Pixels outside the search area are never stamped and stay blocked. This keeps the search
        // inside the window, where every neighbour has a node.
        if (node.weight == kBlocked || (node.search == search_ && node.expanded)) continue;
        // The cost is that of the pixel entered. On flat ground a straight step costs 192 * 1024
        // >> 8 = 768 in the corridor's middle and 1008 at its edge.
        offer(next, cost + (node.weight * StepCost(GradientAt(next), edgeThreshold_, kSteps[direction]) >> 8),
              direction);
      }
    }
  }
  return false;
}

std::vector<LongPoint> EdgeWindow::FindPath(LongPoint start, LongPoint target) {
  if (!Search(start, target)) return {};
  std::vector<LongPoint> path = {target};
  while (path.back() != start) path.push_back(path.back() - kSteps[nodes_[IndexOf(path.back())].direction]);
  std::ranges::reverse(path);
  for (const LongPoint point : path) {
    uint8_t& count = nodes_[IndexOf(point)].passCount;
    // Stops at 255, since wrapping to 0 would make a well-trodden pixel look new.
    if (count < UINT8_MAX) ++count;
  }
  return path;
}
