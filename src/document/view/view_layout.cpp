// How TImageView follows its magnification and the size of its image.

#include <algorithm>
#include <utility>

#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/image_window.h"
#include "document/view/view_hooks.h"
#include "framework/menus/menu_commands.h"
#include "framework/views/scroller.h"
#include "graphics/ports/port.h"

namespace {

RealPoint MiddleOf(const LongRect& rect) {
  return {(rect.top + rect.bottom) / 2.0, (rect.left + rect.right) / 2.0};
}

}  // namespace

// The image window is preferred to the view's own window. With neither there is no screen to ask,
// and a ratio of 1 is assumed.
Zoom TImageView::GetZoom() const {
  const TWindow* window = imageWindow_ ? imageWindow_ : GetWindow();
  return {magnification_, window ? window->Port().Grid().Ratio() : 1};
}

LongRect TImageView::ComputeFrameFromDeterminers(LongRect frame) const {
  return LongRect::At(frame.TopLeft(), GetImageExtent());
}

// The part of the window through which the image is seen: the scroller, else the view around this
// one, else the view itself. It is in window coordinates, so it stays comparable while the view
// scrolls.
LongRect TImageView::Viewport() const {
  const TView* hole = GetScroller();
  if (!hole) hole = SuperView() ? SuperView() : this;
  return hole->LocalToWindowRect(hole->GetExtent());
}

LongRect TImageView::VisibleImageRect() const {
  const LongRect visible = GetVisibleRect();
  if (visible.IsEmpty()) return {};
  // The last pixel of a reduced view stands for a whole block.
  const LongRect grown = visible.PlusSides({0, 0, magnification_ < 0, magnification_ < 0});
  return IntersectLongRects(GetZoom().ViewToImageRect(grown), LongRect::OfSize(imageSize_));
}

void TImageView::ScrollToCentre(LongPoint point) {
  ScrollToMiddle(GetZoom().ViewToImageReal(ToRealPoint(point)));
}

int TImageView::GetFitMagnification(WindowSizing sizing) const {
  const LongPoint room = imageWindow_ ? imageWindow_->RoomForImage(sizing) : Viewport().Size();
  return MagnificationToFit(shownPart_.Size(), room, GetZoom().ratio);
}

// A view above the old fit keeps its magnification. One exactly at the fit follows it, but does
// not grow beyond actual size: from -2 with a new fit of 3 it goes to 1. One below the fit can
// only shrink further.
int TImageView::RefittedMagnification(int oldFit, WindowSizing sizing) const {
  if (magnification_ > oldFit) return magnification_;
  const int largest = magnification_ == oldFit ? std::max(magnification_, 1) : magnification_;
  return std::min(largest, GetFitMagnification(sizing));
}

void TImageView::SetMagnification(int magnification, WindowSizing sizing) {
  // The middle has to be taken while magnification_ is still the old one, since the conversion to
  // image pixels uses it.
  const RealPoint middle = ImagePointInMiddle();
  magnification_ = PinMagnification(magnification);
  LayOutAnew(sizing);
  ScrollToMiddle(middle);
}

void TImageView::ShowPart(const LongRect& imageRect) {
  if (imageRect == shownPart_) return;
  // Asked before shownPart_ changes, so that the answer is about the window as it was for the old
  // part.
  const WindowSizing sizing = imageWindow_ ? imageWindow_->SizingToRefit() : WindowSizing::kKeep;
  shownPart_ = imageRect;
  LayOutAnew(sizing);
  ScrollToMiddle(MiddleOf(shownPart_));
}

void TImageView::MagnifyAround(LongPoint point, int magnification) {
  if (PinMagnification(magnification) == magnification_) return;
  // While the pointer rests, all steps aim at one place, although a small image cannot be scrolled to keep
  // it.
  const bool goesOn = anchor_ && anchor_->inView == point;
  const RealPoint inImage = goesOn ? anchor_->inImage : GetZoom().ViewToImageReal(ToRealPoint(point));
  const LongPoint inWindow = LocalToWindowPoint(point);

  magnification_ = PinMagnification(magnification);
  LayOutAnew(WindowSizing::kKeep);
  ScrollTo(inImage, ToRealPoint(inWindow));
  // Set last, because LayOutAnew clears it. The window point is converted again since the view has
  // moved under the pointer; the next step at the same spot then finds an equal point and goes on
  // with the same image point.
  anchor_ = {inImage, WindowToLocalPoint(inWindow)};
}

RealPoint TImageView::ImagePointInMiddle() const {
  return GetZoom().ViewToImageReal(MiddleOf(Viewport() - LocalToWindowPoint({})));
}

// Everything that depends on the magnification or the shown part is renewed here, after the caller
// has set them. The pending region is dropped because it is in the old coordinates and the whole
// view is invalidated anyway. Listeners are told last, when the frame and the edges are in place.
void TImageView::LayOutAnew(WindowSizing sizing) {
  anchor_.reset();
  pendingRegion_ = {};
  StoreTranslation(GetZoom().ImageToViewRect(shownPart_).TopLeft());
  if (imageWindow_) {
    if (sizing == WindowSizing::kFitToImage) imageWindow_->ZoomToIdealSize();
    imageWindow_->AdjustFrame();
    imageWindow_->InvalidateAll();
  } else {
    AdjustFrame();
    InvalidateAll();
  }
  UpdateEdges();
  InvalidateMenuState();
  zoomChanged.Emit();
  GetImageViewSignals().zoomChanged.Emit(*this);
}

void TImageView::ScrollToMiddle(RealPoint imagePoint) {
  ScrollTo(imagePoint, MiddleOf(Viewport()));
}

// Scrolls by the difference between where the image point lies in the window and where it should
// lie: a point at 300 that belongs at 200 needs 100. Without a scroller nothing happens.
void TImageView::ScrollTo(RealPoint imagePoint, RealPoint windowPoint) {
  const RealPoint distance =
      GetZoom().ImageToViewReal(imagePoint) + ToRealPoint(LocalToWindowPoint({})) - windowPoint;
  if (TScroller* scroller = GetScroller()) scroller->ScrollBy(Round(distance));
}

void TImageView::ImageReplaced(const LongRect& oldBounds) {
  // Channel masks mean something else in another mode, so the channel state is reset before the
  // channels are followed.
  if (std::exchange(mode_, document_.Mode()) != document_.Mode()) {
    targetBeforeQuickMask_ = 0;
    ResetChannelState();
  }
  FollowChannels({});
  InvalidateAll();
  UpdateEdges();
  const LongPoint oldSize = oldBounds.Size();
  const LongPoint newSize = document_.GetBounds().Size();
  if (newSize == oldSize) return;

  const WindowSizing sizing = imageWindow_ ? imageWindow_->SizingToRefit() : WindowSizing::kKeep;
  // The old fit and the middle are measured before the part, the size and the magnification
  // change, as both are derived from them.
  const int oldFit = GetFitMagnification(sizing);
  const RealPoint middle = ImagePointInMiddle();
  const auto scaled = [&](LongPoint at) {
    return Round({double(at.v) * newSize.v / imageSize_.v, double(at.h) * newSize.h / imageSize_.h});
  };
  // Both corners are scaled with the old imageSize_, which is why that is replaced only
  // afterwards. When the width goes from 100 to 200, a part from 20 to 60 becomes one from 40 to
  // 120.
  shownPart_ = LongRect::FromPoints(scaled(shownPart_.TopLeft()), scaled(shownPart_.BottomRight()));
  imageSize_ = newSize;
  // Undo brings back the magnification, too.
  if (imageWindow_) magnification_ = RefittedMagnification(oldFit, sizing);
  LayOutAnew(sizing);
  ScrollToMiddle({middle.v * newSize.v / oldSize.v, middle.h * newSize.h / oldSize.h});
}
