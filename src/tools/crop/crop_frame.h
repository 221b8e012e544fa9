#pragma once

#include "commands/transform/quad.h"

// What is to stay of a photo, in its pixels.
struct CropFrame {
  static CropFrame Of(const LongRect& rect);

  // On whole pixels, in the order of a RealQuad.
  Quad Corners() const;

  // Turned by 45 degrees at most, and reduced and moved until it lies in the photo.
  [[nodiscard]] CropFrame Inside(const LongRect& bounds) const;
  // The longer side gives way. `ratio` is width to height; 0 leaves it as it is.
  [[nodiscard]] CropFrame InRatio(double ratio) const;
  // The opposite corner stays where it is.
  [[nodiscard]] CropFrame Resized(int corner, RealPoint delta, double ratio) const;
  // By the angle between two points as seen from its centre.
  [[nodiscard]] CropFrame Turned(RealPoint from, RealPoint to) const;
  [[nodiscard]] CropFrame Moved(RealPoint delta) const { return {size, angle, centre + delta}; }

  RealPoint size;
  double angle = 0;  // in radians, clockwise
  RealPoint centre;
};
