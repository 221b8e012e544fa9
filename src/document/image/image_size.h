#pragma once

#include "core/fixed_point.h"
#include "core/geometry.h"
#include "document/print_records/halftone_screen.h"
#include "foundation/geometry/real_geometry.h"

class TImageDocument;

struct ImageSize {
  static ImageSize Of(const TImageDocument& document);

  LongPoint pixels;
  Fixed resolution = 0;  // pixels per inch, whatever the unit that it is shown in
  DensityUnit resolutionUnit = DensityUnit::kPerInch;

  friend bool operator==(const ImageSize&, const ImageSize&) = default;
};

// At this many pixels per inch.
AffineMatrix PointsToPixels(Fixed resolution);
AffineMatrix PixelsToPoints(Fixed resolution);
// From 16.16 points, as projects keep their panels and places.
LongRect PixelsOfPointRect(const LongRect& rect, Fixed resolution);
