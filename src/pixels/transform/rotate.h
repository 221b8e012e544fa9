#pragma once

#include <cstdint>

#include "foundation/coordinates.h"
#include "pixels/transform/flip.h"
#include "pixels/transform/interpolation.h"

// Hundredths of a degree, clockwise on the screen.
using Angle = int32_t;

inline constexpr Angle kRightAngle = 9000;
inline constexpr Angle kStraightAngle = 2 * kRightAngle;
inline constexpr Angle kFullAngle = 4 * kRightAngle;

// The same direction, above -180 and up to 180 degrees.
Angle NormalizeAngle(Angle angle);

// A turn as whole quarter turns, which lose nothing, and the rest of at most 45 degrees either way.
struct Rotation {
  Flips quarterTurns;
  Angle residual = 0;

  friend bool operator==(Rotation, Rotation) = default;
};

Rotation NormalizeRotation(Angle angle);

// Of the bounds of a turned rectangle. Fails with kErrImageTooLarge where a slant makes it too long for an
// image.
LongPoint RotatedSize(LongPoint size, Angle angle);

// The bounds of `rect` once it is turned about the middle of `pivot`. Quarter turns can end on half a pixel:
// a caller who rounds these `halves` down and up in turn keeps the rectangle from wandering.
LongRect RotatedRectPlacement(const LongRect& rect, const LongRect& pivot, Angle angle, Rounding halves);

// Turns all of the source into the destination, which has the same depth and the RotatedSize. 16-bit
// samples can only take quarter turns. Fills the progress step that is open, and Escape cancels.
void RotateChannel(const TPixelBuffer& source, TPixelBuffer& destination, Angle angle,
                   SourceSampling sampling);
