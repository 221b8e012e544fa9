/*
 * Shears and scales an image along its rows or its columns in a single pass. PlaceLines first
 * works out where each source line lands; the line pass then hands over bands of lines, and each
 * band is resampled with its own share of the places. Across and Down differ just in the
 * orientation they give the lines.
 */
#include "pixels/transform/shear.h"

#include <vector>

#include "core/fixed_point.h"
#include "pixels/transform/kernels.h"
#include "pixels/transform/line_pass.h"

namespace {

// The row routines ask for this much room at the two ends of a line.
static_assert(kLineMargin >= rows::kRowMarginBefore && kLineMargin >= rows::kRowMarginAfter);

// Each line takes the values at its middle.
std::vector<rows::ScaledRow> PlaceLines(const Lines& lines, const ShearScale& shear) {
  constexpr double kUnitsPerPixel = 256;
  const double length = lines.Length() * kUnitsPerPixel;
  const double offsetStep = (shear.lastOffset - shear.firstOffset) * kUnitsPerPixel / lines.Count();
  const double extentStep = (shear.lastScale - shear.firstScale) * length / lines.Count();
  // Half a step in is the middle of the first line: offsets from 0 to 2 over two lines give 0.5
  // and 1.5 pixels, stored as 128 and 384.
  double offset = shear.firstOffset * kUnitsPerPixel + offsetStep / 2;
  double extent = shear.firstScale * length + extentStep / 2;

  std::vector<rows::ScaledRow> places(lines.Count());
  for (rows::ScaledRow& place : places) {
    place = {RealToLong(offset), RealToLong(extent)};
    // Summed as real numbers, so that the conversion above does not build up an error from line to
    // line.
    offset += offsetStep;
    extent += extentStep;
  }
  return places;
}

void ShearScaleLines(const TPixelBuffer& source, TPixelBuffer& destination, const Lines& from,
                     const Lines& to, const ShearScale& shear, SourceSampling sampling) {
  // Needs one entry for each source line, since a band finds its places by the number of its first
  // line.
  const std::vector<rows::ScaledRow> places = PlaceLines(from, shear);
  RunLinePass(source, destination, {from, to, sampling.fill}, [&](const Band& band) {
    rows::ResampleRowsScaled(band.from, from.Length(), band.to, to.Length(),
                             std::span(places).subspan(band.firstLine, band.lineCount),
                             InterpolationKernel(sampling.interpolation));
  });
}

}  // namespace

void ShearScaleAcross(const TPixelBuffer& source, TPixelBuffer& destination, const LongRect& from,
                      const LongRect& to, const ShearScale& shear, SourceSampling sampling) {
  constexpr Orientation kRows = Orientation::kHorizontal;
  ShearScaleLines(source, destination, {from, kRows}, {to, kRows}, shear, sampling);
}

void ShearScaleDown(const TPixelBuffer& source, TPixelBuffer& destination, const LongRect& from,
                    const LongRect& to, const ShearScale& shear, SourceSampling sampling) {
  constexpr Orientation kColumns = Orientation::kVertical;
  ShearScaleLines(source, destination, {from, kColumns}, {to, kColumns}, shear, sampling);
}
