/*
 * Shows a sheet centred on a pasteboard. Before `SetPainter` there is only the background, and
 * `PageCorner`, which reads the painter, is not called.
 */
#include "print/preview/sheet_view.h"

#include "graphics/drawing/drawing.h"
#include "platform/look.h"

void TSheetView::SetPainter(PreviewPainter painter) {
  painter_ = std::move(painter);
  InvalidateAll();
}

void TSheetView::Draw(GraphicsPort& port, const LongRect& area) {
  FillRectSolid(port, area, ToRGB16Color(platform::look::kPasteboard));
  if (painter_) painter_->Paint(port, PageCorner());
}

LongPoint TSheetView::PageCorner() const {
  const LongPoint spare = Size() - painter_->Size();
  return {spare.v / 2, spare.h / 2};
}
