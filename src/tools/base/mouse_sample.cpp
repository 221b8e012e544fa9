/*
 * Turns mouse events into samples that hold the same position on the screen, in the view and in
 * subpixels of the image. The last two are derived from each other, so a change to one has to be
 * followed by the matching update. ConstrainDelta45 stands apart and works on plain differences.
 */
#include "tools/base/mouse_sample.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "document/view/image_view.h"
#include "foundation/geometry/subpixel.h"

namespace {

LongPoint SubpixelAt(const TImageView& view, RealPoint local) {
  const RealPoint exact = view.GetZoom().ViewToImageReal(local) * kSubpixelsPerPixel;
  // What a division leaves just short of a pixel's edge belongs to that pixel.
  constexpr double kSlack = 1e-6;
  // With the slack 2.9999999999 becomes 3 instead of 2. Floor also takes points left of or above
  // the image downwards, so -0.5 becomes -1.
  return Round({std::floor(exact.v + kSlack), std::floor(exact.h + kSlack)});
}

}  // namespace

TMouseSampleReader TMouseSampleReader::FromEvent(const TImageView& view, const platform::MouseEvent& event) {
  TMouseSampleReader sample;
  sample.screenPoint = event.screenPoint;
  sample.localPoint = view.ScreenToLocalPoint(event.screenPoint);
  // Reads localPoint, so it must follow the line that sets it.
  sample.UpdateSubpixelPoint(view);
  sample.modifiers = ModifierState::ReadFromEvent(event.modifiers);
  sample.pressure = event.pen.pressure;
  sample.time = event.when;
  return sample;
}

void TMouseSampleReader::UpdateSubpixelPoint(const TImageView& view) {
  imagePoint = SubpixelAt(view, ToRealPoint(localPoint));
}

void TMouseSampleReader::ToViewPoint(const TImageView& view) {
  localPoint = Round(view.GetZoom().ImageToViewReal(ToRealPoint(imagePoint) * (1.0 / kSubpixelsPerPixel)));
}

void TMouseSampleReader::SnapToPixel(const TImageView& view) {
  imagePoint = ToSubpixel(GetImagePixel());
  // Without this the view point would still be where the mouse was before snapping.
  ToViewPoint(view);
}

LongPoint TMouseSampleReader::GetImagePixel() const {
  return FromSubpixel(imagePoint);
}

// Rounds down where GetImagePixel goes to the nearest: at 3.7 pixels this gives 3, that one 4.
LongPoint TMouseSampleReader::PixelUnder() const {
  return FromSubpixelFloor(imagePoint);
}

// A side at least twice the other wins its axis. Otherwise the shorter one sets the diagonal, each
// sign kept: 7 down and -12 across gives 7 and -7.
LongPoint ConstrainDelta45(LongPoint delta) {
  const int32_t down = std::abs(delta.v);
  const int32_t across = std::abs(delta.h);
  if (across >= 2 * down) return {0, delta.h};
  if (down >= 2 * across) return {delta.v, 0};
  const int32_t side = std::min(down, across);
  return {delta.v < 0 ? -side : side, delta.h < 0 ? -side : side};
}
