#pragma once

#include <vector>

#include "codes/types.h"
#include "commands/transform/quad.h"
#include "document/view/image_overlay.h"

struct BoxHandles {
  bool corners = false;
  bool edges = false;
  bool rotation = false;
};

struct BoxHit {
  enum Kind { kNothing, kCorner, kEdge, kInside, kRotation };

  Kind kind = kNothing;
  int index = 0;  // of the corner or the edge
};

// A quadrilateral with handles, over an image. Its corners count image pixels; its handles have the same size
// at every magnification.
class TTransformBox : public TImageOverlay {
public:
  TTransformBox(TImageView& view, const RealQuad& corners, BoxHandles handles);

  const RealQuad& Corners() const { return corners_; }
  // Refuses corners that no image could hold.
  bool TrySetCorners(const RealQuad& corners);
  void SetHandles(BoxHandles handles);
  void SetVisible(bool visible);
  // In the view, with the handles on the corners. Those for turning can be taken hold of from there.
  LongRect BoundsInView() const;

  // The middle comes before the handles, corners before edges, and these before the handles for turning.
  // Where there are only those, all of the inside turns too. The point is the view's.
  BoxHit HitTest(LongPoint point) const;
  // The double arrow for a corner or an edge, the bent one for a rotation handle.
  CursorNumber CursorFor(BoxHit hit) const;

protected:
  Region Area() const override;
  void Draw(GraphicsPort& port, const LongRect& area) override;

private:
  struct Handle {
    BoxHit hit;
    RealPoint place;  // in the view
  };

  RealQuad CornersInView() const;
  std::vector<Handle> Handles() const;

  RealQuad corners_;
  BoxHandles handles_;
  bool visible_ = true;
};

// 0 up and down, 1 across, 2 falling to the right, 3 rising to the right.
int ScaleCursorIndex(RealPoint direction);
// Clockwise from 0, which is to the right.
int OctantIndex(RealPoint direction);
