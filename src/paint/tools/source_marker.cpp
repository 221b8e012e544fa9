/*
 * Remembers a pixel of the image and draws a picture of fixed size centred on it. Frame works out
 * the place in the view from the current zoom, and hit testing and drawing both use it, so they
 * agree.
 */
#include "paint/tools/source_marker.h"

#include <cmath>

#include "codes/paint.h"
#include "document/view/image_view.h"
#include "graphics/drawing/pictures.h"
#include "paint/strokes/stroke_path.h"

namespace {

constexpr int kRingRadius = 12;  // to the outside of the white line around it

}  // namespace

TSourceMarker::TSourceMarker(TImageView& view)
    : TImageOverlay(view), picture_(GetPictureResource(kPictureSourceMarker).value()) {
  const LongRect seen = view.VisibleImageRect();
  MoveTo({(seen.top + seen.bottom) / 2, (seen.left + seen.right) / 2});
}

// The image may have become smaller since it was moved.
LongPoint TSourceMarker::Pixel() const {
  // One is taken off because the pin can land on the far sides: a width of 100 allows 0 to 99. The
  // stored pixel_ isn't changed, so the marker goes back to it if the image grows again.
  return LongRect::OfSize(View()->ImageSize() - LongPoint{1, 1}).Pin(pixel_);
}

void TSourceMarker::MoveTo(LongPoint pixel) {
  pixel_ = pixel;
  Update();
}

bool TSourceMarker::HitTest(LongPoint viewPoint) const {
  const LongRect frame = Frame();
  const LongPoint fromCorner = viewPoint - frame.TopLeft();
  return std::hypot(fromCorner.v - frame.Height() / 2, fromCorner.h - frame.Width() / 2) <= kRingRadius;
}

LongRect TSourceMarker::Frame() const {
  // The added half leads to the middle of the pixel and not to its corner, which shows at high
  // magnification.
  const RealPoint centre = View()->GetZoom().ImageToViewReal(ToRealPoint(Pixel()) + RealPoint{0.5, 0.5});
  const LongPoint size = picture_.Size();
  return LongRect::At(PixelAt(centre) - LongPoint{size.v / 2, size.h / 2}, size);
}

void TSourceMarker::Draw(GraphicsPort& port, const LongRect&) {
  DrawPicture(port, picture_, Frame());
}
