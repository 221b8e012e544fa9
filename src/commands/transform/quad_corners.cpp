/*
 * Rounds dragged corners to whole pixels, so that movements within a pixel leave the owner alone.
 */
#include "commands/transform/quad_corners.h"

#include <algorithm>

#include "commands/base/image_command.h"

LongRect TQuadCorners::GetBounds() const {
  return LongRect::FromPoints(current_[0], current_[1]).Union(LongRect::FromPoints(current_[2], current_[3]));
}

void TQuadCorners::SetCurrentCorners(const std::array<RealPoint, 4>& corners) {
  Quad rounded;
  std::ranges::transform(corners, rounded.begin(), Round);
  if (rounded == current_) return;
  previous_ = current_;
  // The owner is abandoned while current_ still holds the old corners.
  owner_.Abandon();
  current_ = rounded;
}
