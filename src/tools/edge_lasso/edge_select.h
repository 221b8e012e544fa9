#pragma once

#include <vector>

#include "tools/edge_lasso/edge_window.h"

struct EdgeSelectParameters {
  int edgeThreshold = 10;     // 1 to 100: the gradient from which a pixel counts as an edge
  int brushWidth = 10;        // 1 to 20: how far from the mouse's trail the outline may run
  int coolingThreshold = 20;  // 5 to 40: after so many moves a stretch that has not changed is fixed
  int windowSize = 512;
};

// An outline that runs along edges from anchor to anchor, and from the last one to the mouse. Where a stretch
// stays the same for long, or the mouse goes far, it places an anchor by itself. It knows no document. Points
// are moved two pixels inside the image.
class EdgeSelect {
public:
  EdgeSelect(EdgeImage image, const EdgeSelectParameters& parameters);

  bool HasAnchor() const { return !segments_.empty(); }
  std::vector<LongPoint> Anchors() const;
  std::vector<LongPoint> Outline() const;

  // On the strongest edge nearby. The outline gets there along edges, unless it was drawn by hand.
  void AddAnchor(LongPoint point);

  // The others need an anchor.

  // The outline follows. Where there is no way it stays as it was.
  void MoveTo(LongPoint point);
  // For moves that there is no time to follow.
  void AddTrailPoint(LongPoint point);
  // A corner drawn by hand, since the last anchor.
  void AddDragPoint(LongPoint point);
  // The outline then runs from the one before it, where the mouse went since.
  void RemoveLastAnchor();

  enum class Closing { kStraight, kAlongEdges };
  void Finish(LongPoint point, Closing closing);

private:
  // An anchor and what follows it. Trail and path begin at the anchor.
  struct Segment {
    LongPoint anchor;
    std::vector<LongPoint> trail;
    std::vector<LongPoint> path;
    bool drawnByHand = false;
  };

  LongPoint MoveInside(LongPoint point) const;
  void BeginSegment(std::vector<LongPoint> trail);
  std::vector<LongPoint> TakeLastTrail();
  // The first point that the window does not show, or the end.
  std::vector<LongPoint>::iterator FindTrailOutside();
  bool SearchTo(LongPoint target);
  bool FollowTrail();
  bool LeaveWindow();
  void FreezeAt(size_t place, size_t trailEnd);
  void Cool();

  LongPoint imageSize_;
  int coolingThreshold_;
  EdgeWindow window_;
  std::vector<Segment> segments_;
  size_t stamped_ = 0;  // lines of the last trail that are in the corridor
};
