#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <vector>

#include "core/geometry.h"
#include "pixels/rows/plane.h"

// The image whose edges are followed. It is at least kSmallestEdgeImage pixels high and wide.
struct EdgeImage {
  LongPoint size;
  int channelCount = 1;
  // `area` lies inside the image. Each channel has a plane, which begins with the area's top left.
  std::function<void(const LongRect& area, std::span<const Plane> channels)> load;
};

inline constexpr int kSmallestEdgeImage = 5;

// A square of the image, in which the cheapest way between two pixels is looked for. A step is cheap on a
// strong edge and near the middle of a corridor, which the way never leaves.
class EdgeWindow {
public:
  // From `edgeThreshold` on, a gradient counts as an edge. The corridor reaches `brushWidth` to either side.
  EdgeWindow(EdgeImage image, int size, int edgeThreshold, int brushWidth);

  // Forgets the corridor and all counts.
  void CenterOn(LongPoint point);
  // The pixels that a way can take; none before CenterOn.
  const LongRect& SearchArea() const { return searchArea_; }

  // The strongest edge within two pixels, where there is room to look.
  LongPoint Snap(LongPoint point) const;
  // Adds the line between two points to the corridor.
  void Stamp(LongPoint from, LongPoint to);
  // With both ends, which lie in the search area. Empty when the corridor does not join them.
  std::vector<LongPoint> FindPath(LongPoint start, LongPoint target);

  // How many of the ways found have led through this pixel.
  int PassCount(LongPoint point) const { return nodes_[IndexOf(point)].passCount; }

private:
  static constexpr uint8_t kBlocked = 255;

  struct Node {
    int32_t cost = 0;
    int32_t gradient = -1;  // until it is needed
    uint32_t search = 0;    // the last that reached it
    uint8_t direction = 0;
    uint8_t weight = kBlocked;
    uint8_t passCount = 0;
    bool expanded = false;
  };

  size_t IndexOf(LongPoint point) const;
  ConstPlane SamplesAt(int channel, LongPoint point) const;
  int GradientAt(LongPoint point);
  void StampAcross(LongPoint from, LongPoint to, Orientation along);
  bool Search(LongPoint start, LongPoint target);

  EdgeImage image_;
  LongPoint size_;
  int edgeThreshold_;
  std::vector<uint8_t> profile_;  // weights, from the corridor's middle to its edge
  LongPoint origin_;
  LongRect searchArea_;
  std::vector<uint8_t> samples_;
  std::vector<Node> nodes_;
  uint32_t search_ = 0;
};
