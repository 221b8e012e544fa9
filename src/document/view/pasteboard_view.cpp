/*
 * Centres the image view on a ground that is at least as large as the scroller, and paints that
 * ground and the line around the image. Mouse positions are converted to the image view's
 * coordinates and passed on to it, so that tools also work beside the image. Overlays are drawn
 * through HighlightHook, which lets them reach past the image's edges.
 */
#include "document/view/pasteboard_view.h"

#include <algorithm>
#include <utility>

#include "document/image/project_pages.h"
#include "document/view/image_view.h"
#include "document/view/view_hooks.h"
#include "graphics/ports/port.h"
#include "platform/frame.h"
#include "platform/look.h"

namespace {

// On the full screen nothing but the photo is bright.
platform::Pixel PixelAroundImage() {
  // Without a current frame the ordinary pasteboard colour is used.
  const platform::Frame* frame = platform::Frame::Current();
  const bool isDark = frame && frame->Layout() == platform::FrameLayout::kFullScreen;
  return isDark ? platform::kBlackPixel : platform::kBlackPixel | platform::look::kPasteboard;
}

void FillOnDevice(GraphicsPort& port, const Region& area, platform::Pixel pixel) {
  port.PaintRows(area, [&](LongPoint, std::span<platform::Pixel> row) { std::ranges::fill(row, pixel); });
}

// A press there would take hold of words and photos that nobody sees.
bool IsOnHiddenSide(const TImageView& view, LongPoint point) {
  const LongPoint pixel = view.GetZoom().ViewToImagePoint(point);
  return !view.ShownPart().ContainsPoint(pixel) && SideAt(view.Document(), pixel).has_value();
}

}  // namespace

TPasteboardView::TPasteboardView(std::unique_ptr<TImageView> imageView)
    : imageView_(AddSubView(std::move(imageView))) {}

LongPoint TPasteboardView::GetImageSizeWithMargin() const {
  // The margin is for both sides together. The division drops its remainder, so it is 32 up to
  // three steps above the smallest magnification, and 40 from the fourth.
  const int32_t margin = (imageView_.Magnification() - kMinMagnification) / 4 * 8 + 32;
  return imageView_.GetImageExtent() + LongPoint{margin, margin};
}

void TPasteboardView::AdjustFrame() {
  const LongPoint image = imageView_.GetImageExtent();
  const LongPoint room = SuperView()->Size();
  const LongPoint withMargin = GetImageSizeWithMargin();
  // In a room of 300 by 300, an image 200 high and 400 wide with a margin of 40 makes this view
  // 300 high and 440 wide. The image then lies at {50, 20}.
  Resize({image.v > room.v ? withMargin.v : room.v, image.h > room.h ? withMargin.h : room.h});

  const LongRect frame = LongRect::At({(Size().v - image.v) / 2, (Size().h - image.h) / 2}, image);
  if (frame == imageView_.GetFrame()) return;
  imageView_.SetFrame(frame);
  InvalidateAll();
}

void TPasteboardView::Draw(GraphicsPort& port, const LongRect& area) {
  const LongRect image = imageView_.ShownPartOnDevice();
  // The frame is grown in device pixels, so the line is one device pixel thick at any display
  // scale.
  const LongRect framed = image.InsetByPoint({-1, -1});
  FillOnDevice(port, Region(port.ToDevice(area)) - framed, PixelAroundImage());
  FillOnDevice(port, Region(framed) - image, platform::kBlackPixel);
}

void TPasteboardView::HighlightHook(GraphicsPort& port, const LongRect& area) {
  // Origin and clip move by the same shift. The overlays can then draw in the image view's
  // coordinates, while the clip still covers the same part of the pasteboard.
  const LongPoint shift = imageView_.SuperToLocalPoint({});
  port.State().origin += shift;
  port.State().clip = port.State().clip.MovedBy(shift);
  imageView_.DrawOverImage(port, area + shift);
}

bool TPasteboardView::DoWheel(LongPoint point, const platform::WheelEvent& event) {
  if (!event.modifiers.control) return false;
  wheelRest_ += event.turn.v;
  const int steps = wheelRest_ / platform::WheelEvent::kNotch;
  // The rest keeps its sign and counts towards the next event. If a notch were 120, three turns of
  // 50 would give no step, no step, and then one step with 30 left over.
  wheelRest_ %= platform::WheelEvent::kNotch;
  imageView_.MagnifyAround(imageView_.SuperToLocalPoint(point),
                           StepMagnification(imageView_.Magnification(), steps));
  return true;
}

void TPasteboardView::DoMouseOver(LongPoint, HoverPhase phase) {
  if (phase == HoverPhase::kLeave) GetImageViewSignals().pointerLeft.Emit(imageView_);
}

void TPasteboardView::SetCursor(LongPoint point) {
  imageView_.SetCursor(imageView_.SuperToLocalPoint(point));
}

void TPasteboardView::DoMouseCommand(LongPoint point, const platform::MouseEvent& event) {
  const LongPoint inView = imageView_.SuperToLocalPoint(point);
  if (!IsOnHiddenSide(imageView_, inView)) imageView_.DoMouseCommand(inView, event);
}
