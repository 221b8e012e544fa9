#pragma once

#include <array>

#include "foundation/geometry/real_geometry.h"
#include "pixels/transform/perspective.h"

class TImageCommand;

// The corners that a transforming command maps its pixels onto, while the user drags them.
class TQuadCorners {
public:
  // The command holds this object.
  TQuadCorners(TImageCommand& owner, const Quad& corners)
      : owner_(owner), initial_(corners), current_(corners), previous_(corners) {}

  const Quad& Initial() const { return initial_; }
  const Quad& Current() const { return current_; }
  const Quad& Previous() const { return previous_; }
  bool IsChanged() const { return current_ != initial_; }
  // The current corners lie on its edges.
  LongRect GetBounds() const;

  // If they round to other pixels than before, the owner is abandoned: its next DoIt uses them.
  void SetCurrentCorners(const std::array<RealPoint, 4>& corners);

private:
  TImageCommand& owner_;
  Quad initial_;
  Quad current_;
  Quad previous_;
};
