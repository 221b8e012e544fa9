// Heckbert's mapping of the unit square onto a quadrilateral, in the two passes of Catmull and Smith.

#include "pixels/transform/perspective.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "codes/pixels.h"
#include "core/failure.h"
#include "foundation/progress/progress.h"
#include "pixels/transform/kernels.h"
#include "pixels/transform/line_pass.h"

namespace {

// The first pass moves pixels along the source's lines, to their places along the destination's. The
// corners are given as if both were rows, from the destination's top left corner.
struct Arrangement {
  Lines source;
  Lines destination;
  Quad corners;
};

Orientation Across(Orientation along) {
  return along == Orientation::kHorizontal ? Orientation::kVertical : Orientation::kHorizontal;
}

Arrangement WithSourceTransposed(Arrangement arrangement) {
  arrangement.source.along = Across(arrangement.source.along);
  std::swap(arrangement.corners[1], arrangement.corners[3]);
  return arrangement;
}

Arrangement WithDestinationTransposed(Arrangement arrangement) {
  arrangement.destination.along = Across(arrangement.destination.along);
  for (LongPoint& corner : arrangement.corners) std::swap(corner.v, corner.h);
  return arrangement;
}

// What is left, between the passes, of the length of the edge that is squeezed most: from 0 to 1. Detail
// that is lost there does not come back.
double DetailKept(const Arrangement& arrangement) {
  double least = 1;
  for (int i = 0; i < 4; ++i) {
    const RealPoint edge =
        ToRealPoint(arrangement.corners[(i + 1) % 4]) - ToRealPoint(arrangement.corners[i]);
    const RealPoint between{i % 2 == 0 ? 0.0 : arrangement.source.Count(), edge.h};
    if (edge != RealPoint{}) least = std::min(least, Length(between) / Length(edge));
  }
  return least;
}

Arrangement BestArrangement(const LongRect& from, const LongRect& to, Quad corners) {
  for (LongPoint& corner : corners) corner -= to.TopLeft();
  const Arrangement plain{{from}, {to}, corners};
  return std::ranges::max({plain, WithSourceTransposed(plain), WithDestinationTransposed(plain),
                           WithDestinationTransposed(WithSourceTransposed(plain))},
                          {}, DetailKept);
}

struct Linear {
  double slope = 0;
  double start = 0;

  double At(double place) const { return place * slope + start; }
  double LargestUpTo(double place) const { return std::max(std::abs(start), std::abs(At(place))); }
};

// A function of the place along a line, whose two terms depend on how far across all lines it lies.
struct Bilinear {
  Linear slope;
  Linear start;

  // Counted in pixels, from the middle of the first.
  Linear OnLine(double fraction) const {
    return {slope.At(fraction), start.At(fraction) + slope.At(fraction) / 2};
  }
};

// Their quotient is the fraction of the source line that a pixel comes from.
struct LineMapping {
  Bilinear numerator;
  Bilinear denominator;
};

// In whole numbers that are as large as the row routine can take.
rows::ProjectiveRow ToProjectiveRow(Linear numerator, Linear denominator, int lastPixel) {
  constexpr double kLargestNumerator = 125 * 0x1p56;
  constexpr double kLargestDenominator = 125 * 0x1p40;
  if (lastPixel == 0) numerator.slope = denominator.slope = 0;
  const double filled = std::max(numerator.LargestUpTo(lastPixel) / kLargestNumerator,
                                 denominator.LargestUpTo(lastPixel) / kLargestDenominator);
  // A slope that crosses zero within one pixel needs a 65th bit, which the routine's sums wrap around.
  const auto whole = [factor = filled == 0 ? 1 : 1 / filled](double value) {
    const auto magnitude = static_cast<uint64_t>(std::abs(value * factor));
    return static_cast<int64_t>(value < 0 ? -magnitude : magnitude);
  };
  return {whole(numerator.slope), whole(numerator.start), whole(denominator.slope), whole(denominator.start)};
}

void ProjectiveAxisPass(const TPixelBuffer& source, TPixelBuffer& destination, const Lines& from,
                        const Lines& to, const LineMapping& mapping, SourceSampling sampling) {
  // The routine counts 32nds of a pixel, and drops 16 bits of the denominator.
  constexpr double kUnit = 0x1p-11;
  std::vector<rows::ProjectiveRow> places;
  for (int line = 0; line < from.Count(); ++line) {
    const double fraction = (line + 0.5) / from.Count();
    const Linear share = mapping.numerator.OnLine(fraction);
    const Linear denominator = mapping.denominator.OnLine(fraction);
    const Linear numerator{(share.slope * from.Length() - denominator.slope / 2) * kUnit,
                           (share.start * from.Length() - denominator.start / 2) * kUnit};
    places.push_back(ToProjectiveRow(numerator, denominator, to.Length() - 1));
  }

  RunLinePass(source, destination, {from, to, sampling.fill}, [&](const Band& band) {
    rows::ResampleRowsProjective(band.from, from.Length(), band.to, to.Length(),
                                 std::span(places).subspan(band.firstLine, band.lineCount),
                                 InterpolationKernel(sampling.interpolation));
  });
}

}  // namespace

Projection ProjectionOnto(const std::array<RealPoint, 4>& p) {
  double g = 0;
  double h = 0;
  if (const RealPoint skew = p[0] - p[1] + p[2] - p[3]; skew != RealPoint{}) {
    const double determinant = CrossProduct(p[1] - p[2], p[3] - p[2]);
    if (determinant == 0) RaiseFailure(kErrFlatQuadrilateral);
    g = CrossProduct(skew, p[3] - p[2]) / determinant;
    h = CrossProduct(p[1] - p[2], skew) / determinant;
  }
  const RealPoint across = p[1] - p[0] + p[1] * g;
  const RealPoint down = p[3] - p[0] + p[3] * h;
  return {across.h, down.h, p[0].h, across.v, down.v, p[0].v, g, h};
}

void MapChannelToQuad(const TPixelBuffer& source, TPixelBuffer& destination, const Quad& corners,
                      SourceSampling sampling) {
  const auto [from, to, arranged] = BestArrangement(source.Bounds(), destination.Bounds(), corners);
  std::array<RealPoint, 4> places;
  std::ranges::transform(arranged, places.begin(), ToRealPoint);
  const auto [a, b, c, d, e, f, g, h] = ProjectionOnto(places);
  const double width = to.Length();
  const LineMapping across{.numerator = {{-h, -1}, {b, c}}, .denominator = {{0, g}, {0, -a}}};
  const LineMapping down{.numerator = {{0, a - g * c}, {width * (g * f - d), c * d - a * f}},
                         .denominator = {{0, g * b - a * h}, {width * (d * h - g * e), a * e - d * b}}};

  const LongRect between = LongRect::OfSize({from.Count(), to.Length()});
  const PixelBufferRef halfway = NewPixelBuffer(between, source.Depth());
  {
    const auto firstHalf = BeginProgressPart(0.5);
    ProjectiveAxisPass(source, *halfway, from, {between, Orientation::kHorizontal}, across, sampling);
  }
  ProjectiveAxisPass(*halfway, destination, {between, Orientation::kVertical}, {to.rect, Across(to.along)},
                     down, sampling);
}
