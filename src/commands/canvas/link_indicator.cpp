/*
 * Draws a short line at the middle of each linked row and one upright line that joins their right
 * ends, redrawn only when the count changes.
 */
#include "commands/canvas/link_indicator.h"

#include <utility>

#include "graphics/drawing/smooth_shapes.h"
#include "platform/look.h"

void TLinkIndicator::SetLinkedRows(int count) {
  if (std::exchange(linkedRows_, count) != count) InvalidateAll();
}

void TLinkIndicator::Draw(GraphicsPort& port, const LongRect&) {
  constexpr int kRows = 3;
  constexpr double kLineWidth = 2;
  if (linkedRows_ < 2) return;

  // The rows share the height with two gaps between them. With a height of 80 and gaps of 10, the
  // pitch is 30, each row is 20 high and the middles lie at 10, 40 and 70.
  const int32_t pitch = (Size().v + platform::look::kGap) / kRows;
  const auto middleOf = [=](int row) { return double(row * pitch + (pitch - platform::look::kGap) / 2); };
  const double right = Size().h - kLineWidth;
  const RGB16Color color = ToRGB16Color(platform::look::kAccent);
  for (int row = 0; row < linkedRows_; ++row)
    DrawSmoothLine(port, {middleOf(row), kLineWidth}, {middleOf(row), right}, kLineWidth, color);
  DrawSmoothLine(port, {middleOf(0), right}, {middleOf(linkedRows_ - 1), right}, kLineWidth, color);
}
