/*
 * Shows a photo around one chosen pixel and lets the mouse drag it. ShowPoint may come before
 * Open, which scrolls to the remembered pixel again once the frame is right.
 */
#include "commands/preview/proxy_view.h"

#include "framework/views/scroller.h"
#include "platform/cursor.h"
#include "platform/event_loop.h"

TProxyView::TProxyView(TImageDocument& document) : TImageView(document, ViewRole::kPreview) {}

void TProxyView::ShowPoint(LongPoint pixel) {
  middle_ = pixel;
  ScrollToCentre(GetZoom().ImageToViewPoint(pixel));
}

void TProxyView::Open() {
  TImageView::Open();
  // Only now does it know the screen's ratio.
  AdjustFrame();
  ShowPoint(middle_);
}

void TProxyView::SetCursor(LongPoint) {
  platform::SetCursor(platform::StandardCursor::kOpenHand);
}

void TProxyView::DoMouseCommand(LongPoint point, const platform::MouseEvent& press) {
  if (press.button != platform::MouseButton::kLeft) return;
  platform::SetCursor(platform::StandardCursor::kClosedHand);
  platform::MouseEvent event;
  do {
    event = platform::NextDragEvent();
    // Scrolling brings the pressed point back under the pointer, so each turn adds only the newest
    // movement: from 100 to 90 scrolls by 10.
    GetScroller()->ScrollBy(point - ScreenToLocalPoint(event.screenPoint));
    UpdateNow();
  } while (event.action != platform::MouseEvent::Action::kUp);
}
