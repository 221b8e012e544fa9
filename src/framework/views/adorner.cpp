/*
 * Draws lines one unit thick inside the chosen edges of a view's extent; edges 5, which is 1 + 4,
 * gives top and bottom.
 */
#include "framework/views/adorner.h"

#include "framework/views/view.h"
#include "graphics/drawing/drawing.h"
#include "platform/look.h"

void TCompartmentAdorner::DrawAdornment(GraphicsPort& port, TView& view, const LongRect&) {
  const auto [top, left, bottom, right] = view.GetExtent();
  const RGB16Color color = ToRGB16Color(platform::look::kEdge);
  if (edges_ & kTop) FillRectSolid(port, {top, left, top + 1, right}, color);
  if (edges_ & kLeft) FillRectSolid(port, {top, left, bottom, left + 1}, color);
  // Starts at `bottom - 1`, because `bottom` itself lies just outside the extent.
  if (edges_ & kBottom) FillRectSolid(port, {bottom - 1, left, bottom, right}, color);
  if (edges_ & kRight) FillRectSolid(port, {top, right - 1, bottom, right}, color);
}
