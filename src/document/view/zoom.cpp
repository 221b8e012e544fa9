/*
 * Converts between image pixels, the screen's real pixels and a view's logical ones, and does
 * arithmetic on magnifications. Whole-number conversions go through real pixels in two steps, each
 * with its own rounding, while the real-number ones use a single factor and lose no fractions.
 */
#include "document/view/zoom.h"

#include <algorithm>
#include <cmath>

#include "foundation/coordinates.h"
#include "platform/image.h"

namespace {

// Logical pixels per image pixel: 4 at ratio 2 gives 2, and -2 at ratio 2 gives 0.25. A
// magnification of 0 must not get here.
double ScaleOf(const Zoom& zoom) {
  return (zoom.magnification > 0 ? zoom.magnification : -1.0 / zoom.magnification) / zoom.ratio;
}

}  // namespace

int PinMagnification(int magnification) {
  if (magnification == 0 || magnification == -1) return 1;
  return std::clamp(magnification, kMinMagnification, kMaxMagnification);
}

int StepMagnification(int magnification, int steps) {
  // Counts from actual size to close the gap at 0 and -1: 1 is 0, 2 is 1 and -2 is -1. Two steps
  // down from 2 thus give 1 - 2 = -1, which is -2 again.
  const int stepsFromActualSize = (magnification > 0 ? magnification - 1 : magnification + 1) + steps;
  return PinMagnification(stepsFromActualSize >= 0 ? stepsFromActualSize + 1 : stepsFromActualSize - 1);
}

int MagnificationPercent(int magnification) {
  // Whole percents, cut off: -3 gives 33.
  return magnification > 0 ? 100 * magnification : -100 / magnification;
}

LongPoint Zoom::ViewToImagePoint(LongPoint point) const {
  return UnzoomLongPoint(platform::DeviceGrid(ratio).ToDevice(point), magnification, Rounding::kDown);
}

LongPoint Zoom::ImageToViewPoint(LongPoint point) const {
  const LongPoint onDevice = ZoomLongPoint(point, magnification, Rounding::kUp);
  return {static_cast<int32_t>(std::ceil(onDevice.v / ratio)),
          static_cast<int32_t>(std::ceil(onDevice.h / ratio))};
}

LongRect Zoom::ViewToImageRect(const LongRect& rect) const {
  return UnzoomLongRect(platform::DeviceGrid(ratio).ToDevice(rect), magnification);
}

LongRect Zoom::ImageToViewRect(const LongRect& rect) const {
  const LongPoint onDevice = ZoomLongPoint(rect.TopLeft(), magnification, Rounding::kDown);
  const LongPoint topLeft = {static_cast<int32_t>(std::floor(onDevice.v / ratio)),
                             static_cast<int32_t>(std::floor(onDevice.h / ratio))};
  return LongRect::FromPoints(topLeft, ImageToViewPoint(rect.BottomRight()));
}

RealPoint Zoom::ViewToImageReal(RealPoint point) const {
  return {point.v / ScaleOf(*this), point.h / ScaleOf(*this)};
}

RealPoint Zoom::ImageToViewReal(RealPoint point) const {
  return {point.v * ScaleOf(*this), point.h * ScaleOf(*this)};
}

// Tries from the largest down. With ratio 1, an image of 1000 by 500 in a room of 600 by 600 fails
// at 1 and fits at -2 as 500 by 250.
int MagnificationToFit(LongPoint imageSize, LongPoint room, double ratio) {
  Zoom zoom = {kMaxMagnification, ratio};
  while (zoom.magnification > kMinMagnification) {
    const LongPoint size = zoom.ImageToViewPoint(imageSize);
    if (size.v <= room.v && size.h <= room.h) break;
    zoom.magnification = StepMagnification(zoom.magnification, -1);
  }
  return zoom.magnification;
}
