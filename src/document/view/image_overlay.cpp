/*
 * Remembers the region an overlay last covered, so that a change repaints both where it was and
 * where it is now.
 */
#include "document/view/image_overlay.h"

#include <utility>

#include "document/view/image_view.h"
#include "graphics/ports/port.h"

TImageOverlay::TImageOverlay(TImageView& view)
    : view_(&view),
      drawing_(view.drawOverImage_.Connect(std::bind_front(&TImageOverlay::DrawInside, this))),
      zooming_(view.zoomChanged.Connect([this] { Update(); })) {}

TImageOverlay::~TImageOverlay() {
  if (view_) view_->InvalidateWithPasteboard(shown_);
}

TImageView* TImageOverlay::View() const {
  return view_.Get();
}

void TImageOverlay::Update() {
  Update(shown_);
}

void TImageOverlay::Update(const Region& changed) {
  if (!view_) return;
  Region area = Area();
  // Spares what is covered before and after and has not changed. Update() passes `shown_` itself,
  // which spares nothing, and is why `shown_` is replaced last.
  view_->InvalidateWithPasteboard((area | shown_) - ((area & shown_) - changed));
  shown_ = std::move(area);
}

void TImageOverlay::DrawInside(GraphicsPort& port, const LongRect& area) {
  // After a Hide `shown_` is empty, so the empty painter is not called.
  if (!shown_.Overlaps(area)) return;
  const TPortStateSaver saver(port);
  port.State().clip &= shown_;
  Draw(port, area.Intersect(shown_.Bounds()));
}

TDragFeedback::TDragFeedback(TImageView& view)
    : TImageOverlay(view), hiding_(view.zoomChanged.Connect([this] { Hide(); })) {}

void TDragFeedback::Show(Region area, Painter painter) {
  area_ = std::move(area);
  painter_ = std::move(painter);
  Update();
}
