/*
 * Keeps one contour for both outlines: it is shown while either shape is set, and updated whenever
 * one of them reports a change.
 */
#include "document/view/outline_overlay.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "graphics/paths/mask_port.h"

void TOutlineOverlay::ReplaceOutline(Outline& outline, ShapeRef shape) {
  // Setting the same shape again keeps the connection and causes no redraw.
  if (shape.Get() == outline.shape.Get()) return;
  outline.following =
      shape ? shape->changed.Connect([this](const LongRect&) { contour_.Update(); }) : Connection();
  outline.shape = std::move(shape);
  if (documentOutline_.shape || toolOutline_.shape) {
    contour_.Show(std::bind_front(&TOutlineOverlay::Render, this));
  } else {
    contour_.Hide();
  }
}

void TOutlineOverlay::Render(BitPlane to, const LongRect& area, int magnification) const {
  MaskPort port(area, {magnification, magnification});
  for (const Outline* outline : {&documentOutline_, &toolOutline_}) {
    if (outline->shape) outline->shape->DrawOutline(port, area);
  }
  const PixelMapRecord from = port.Bitmap();
  // Whole bytes of eight pixels are copied, so the area's width must be a multiple of 8.
  for (int32_t row = 0; row < area.Height(); ++row) std::copy_n(from.Row(row), area.Width() / 8, to.Row(row));
}
