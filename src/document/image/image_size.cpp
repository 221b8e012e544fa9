/*
 * Converts between points, 72 to the inch, and pixels at a given resolution, and gathers a
 * document's size and resolution into one value. Both matrices scale by the same factor or its
 * inverse, which is 2 at 144 pixels per inch.
 */
#include "document/image/image_size.h"

#include "document/image/image_document.h"

namespace {

double PixelsPerPoint(Fixed resolution) {
  constexpr double kPointsInAnInch = 72;
  return FixedToReal(resolution) / kPointsInAnInch;
}

}  // namespace

ImageSize ImageSize::Of(const TImageDocument& document) {
  return {document.GetBounds().Size(), document.Resolution(),
          document.Properties().printSettings.resolutionUnit};
}

AffineMatrix PointsToPixels(Fixed resolution) {
  return AffineMatrix::Scaling(RealPoint{1, 1} * PixelsPerPoint(resolution));
}

AffineMatrix PixelsToPoints(Fixed resolution) {
  return AffineMatrix::Scaling(RealPoint{1, 1} * (1 / PixelsPerPoint(resolution)));
}

LongRect PixelsOfPointRect(const LongRect& rect, Fixed resolution) {
  const auto pixel = [toPixels = PointsToPixels(resolution)](LongPoint at) {
    return Round(toPixels.Apply({FixedToReal(at.v), FixedToReal(at.h)}));
  };
  // Rounding the corners rather than the size keeps rectangles that share an edge adjoining in
  // pixels.
  const LongPoint from = pixel(rect.TopLeft());
  const LongPoint to = pixel(rect.BottomRight());
  return {from.v, from.h, to.v, to.h};
}
