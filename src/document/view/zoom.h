#pragma once

#include "core/geometry.h"
#include "foundation/geometry/real_geometry.h"

// A magnification n shows each image pixel as n by n pixels of the screen, and -n shows n by n image pixels
// as one. There is no 0 and no -1.
inline constexpr int kMinMagnification = -16;
inline constexpr int kMaxMagnification = 16;

// The nearest one that exists; 0 and -1 mean 1.
int PinMagnification(int magnification);
// So many steps larger, or smaller if negative, as far as there are any.
int StepMagnification(int magnification, int steps);
int MagnificationPercent(int magnification);

// Relates an image to its view. The magnification counts the screen's real pixels, and a view counts logical
// ones, of which each is `ratio` real ones wide.
struct Zoom {
  int magnification = 1;
  double ratio = 1;

  // Rounds down.
  LongPoint ViewToImagePoint(LongPoint point) const;
  // Rounds up.
  LongPoint ImageToViewPoint(LongPoint point) const;
  // Both answer the smallest rectangle that covers all of the given one.
  LongRect ViewToImageRect(const LongRect& rect) const;
  LongRect ImageToViewRect(const LongRect& rect) const;

  RealPoint ViewToImageReal(RealPoint point) const;
  RealPoint ImageToViewReal(RealPoint point) const;
};

// The largest magnification at which an image fits into `room` logical pixels; the smallest if none does.
int MagnificationToFit(LongPoint imageSize, LongPoint room, double ratio);
