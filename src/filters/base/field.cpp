/*
 * Holds the operations on planes of floats from which the filters are built. ColorsOf turns a
 * block into three planes, reduced if asked, and the others take fields and return new ones. Blurs
 * and box means are written for the downward direction and repeated on the transposed field for
 * the other. Noise depends on position and seed alone, so blocks that are computed separately fit
 * together.
 */
#include "filters/base/field.h"

#include "filters/base/rows/field_rows.h"
#include "foundation/coordinates.h"

namespace {

constexpr double kLargestDirectBlur = 2;

// Three of these come near the bell curve.
int BoxRadiusFor(double sigma) {
  // A box of width w has a variance of (w * w - 1) / 12. Setting three of them equal to sigma
  // squared gives this root as the width, and half of it is the radius: sigma 3 gives 6.08, then
  // 6, then 3.
  return int(std::lround(std::sqrt(4 * sigma * sigma + 1))) / 2;
}

Field Transposed(const Field& field) {
  const LongRect& area = field.Area();
  // The sides of the area are swapped too, so the value at (v, h) is found at (h, v).
  Field turned({area.left, area.top, area.right, area.bottom});
  rows::TransposeReals(field.Data(), turned.Data(), area.Size());
  return turned;
}

Field BoxMeanDown(const Field& field, int radius) {
  Field mean(field.Area());
  rows::BoxMeanDown(field.Data(), mean.Data(), field.Area().Size(), radius);
  return mean;
}

Field ConvolvedDown(const Field& field, const std::vector<float>& weights) {
  Field sum(field.Area());
  for (int32_t v = sum.Area().top; v < sum.Area().bottom; ++v) {
    // Near the top and bottom this asks for rows outside the area, so Row must have an answer for
    // them. AddWeighted builds up a sum, which relies on a new Field starting at zero.
    for (int32_t from = v - int32_t(weights.size() / 2); const float weight : weights) {
      rows::AddWeighted(field.Row(from++), weight, sum.Row(v), sum.Area().Width());
    }
  }
  return sum;
}

Field EnlargedDown(const Field& field, int32_t top, int32_t bottom, double by) {
  Field large({top, field.Area().left, bottom, field.Area().right});
  for (int32_t v = top; v < bottom; ++v) {
    // Matches the centres of pixels, not their corners. Enlarging by 4, row 0 lies at -0.375, so
    // whole is -1, the fraction is 0.625 and the first row read is -2.
    const double place = (v + 0.5) / by - 0.5, whole = std::floor(place);
    for (int32_t from = int32_t(whole) - 1; const float weight : rows::CubicWeights(float(place - whole))) {
      rows::AddWeighted(field.Row(from++), weight, large.Row(v), large.Area().Width());
    }
  }
  return large;
}

Field InBothDirections(const Field& field, auto down) {
  return Transposed(down(Transposed(down(field))));
}

}  // namespace

float Field::Beside(LongPoint at, float down, float right) const {
  // Rounding down, not towards zero, keeps the shares between 0 and 1 for negative shifts: -0.3
  // means column -1 with a share of 0.7.
  const float rows = std::floor(down), columns = std::floor(right);
  at += {int32_t(rows), int32_t(columns)};
  const auto between = [](float a, float b, float share) { return a + (b - a) * share; };
  const auto inRow = [&](int32_t v) {
    return between((*this)[{v, at.h}], (*this)[{v, at.h + 1}], right - columns);
  };
  return between(inRow(at.v), inRow(at.v + 1), down - rows);
}

Colors ColorsOf(const Block& block, int by) {
  // Rounds inwards, so that only whole squares within the block are averaged. With by at 4,
  // columns 5 to 18 give the small columns 2 to 4, made from 8 to 16.
  const LongRect area = LongRect::FromPoints(ZoomLongPoint(block.Area().TopLeft(), -by, Rounding::kUp),
                                             ZoomLongPoint(block.Area().BottomRight(), -by, Rounding::kDown));
  Colors colors = {Field(area), Field(area), Field(area)};
  for (int plane = 0; Field & field : colors) {
    rows::MeansOfSquares(block.At(plane++, {area.top * by, area.left * by}), field.Data(), area.Size(), by);
  }
  return colors;
}

Field LuminosityOf(const Block& block) {
  return LuminosityOf(ColorsOf(block));
}

Field LuminosityOf(const Colors& colors) {
  return MapFields([](auto... parts) { return Luminosity({parts...}); }, colors[0], colors[1], colors[2]);
}

Field BoxMean(const Field& field, int radius) {
  return InBothDirections(field, [=](const Field& each) { return BoxMeanDown(each, radius); });
}

int32_t BlurredReach(double sigma) {
  // Must agree with what Blurred reads, as filters ask for their margins by it: 6 pixels at sigma
  // 2, and three passes of radius 3, thus 9, at sigma 3.
  return sigma <= kLargestDirectBlur ? int32_t(std::ceil(3 * sigma)) : 3 * BoxRadiusFor(sigma);
}

Field Blurred(const Field& field, double sigma) {
  if (sigma > kLargestDirectBlur) {
    return InBothDirections(field, [radius = BoxRadiusFor(sigma)](const Field& each) {
      return BoxMeanDown(BoxMeanDown(BoxMeanDown(each, radius), radius), radius);
    });
  }
  std::vector<float> weights;
  float sum = 0;
  for (int32_t offset = -BlurredReach(sigma); offset <= BlurredReach(sigma); ++offset) {
    // The middle weight is set apart because a sigma of 0 would divide zero by zero there; the
    // field then passes unchanged.
    sum += weights.emplace_back(offset ? std::exp(-offset * offset / (2 * sigma * sigma)) : 1);
  }
  for (float& weight : weights) weight /= sum;
  return InBothDirections(field, [&](const Field& each) { return ConvolvedDown(each, weights); });
}

Field GuidedFilter(const Field& guide, const Field& field, int radius, float epsilon) {
  const auto meanProduct = [&](const Field& other) {
    return BoxMean(MapFields(std::multiplies(), guide, other), radius);
  };
  const Field guideMean = BoxMean(guide, radius), mean = BoxMean(field, radius);
  // Fits the field to the guide by a straight line in each square: covariance over variance. In an
  // even guide the slope nears 0 and the mean remains. Epsilon decides what counts as even: for a
  // field equal to its guide, a variance as large as epsilon gives a slope of one half.
  const Field slope =
      MapFields([=](float product, float square, float g,
                    float f) { return (product - g * f) / (std::max(square - g * g, 0.0f) + epsilon); },
                meanProduct(field), meanProduct(guide), guideMean, mean);
  const Field offset = MapFields([](float f, float a, float g) { return f - a * g; }, mean, slope, guideMean);
  return MapFields([](float a, float g, float b) { return a * g + b; }, BoxMean(slope, radius), guide,
                   BoxMean(offset, radius));
}

Field Enlarged(const Field& field, const LongRect& area, double down, double across) {
  // Widening comes first, so the full-size result need not be transposed.
  const Field wide = Transposed(EnlargedDown(Transposed(field), area.left, area.right, across));
  return EnlargedDown(wide, area.top, area.bottom, down);
}

float NoiseAt(LongPoint cell, uint32_t seed) {
  // Unsigned arithmetic wraps around, so negative cells work too. The last line reads the hash as
  // signed and scales it to between -1 and 1.
  uint32_t hash = uint32_t(cell.v) * 0x9E3779B1u ^ uint32_t(cell.h) * 0x85EBCA77u ^ seed * 0xC2B2AE3Du;
  hash = (hash ^ hash >> 16) * 0x7FEB352Du;
  hash = (hash ^ hash >> 15) * 0x846CA68Bu;
  return float(int32_t(hash ^ hash >> 16)) * 0x1p-31f;
}

Field NoiseField(const LongRect& area, double cellHeight, double cellWidth, uint32_t seed) {
  const double down = std::max(cellHeight, 1.0), across = std::max(cellWidth, 1.0);
  // Cells smaller than a pixel are drawn at one pixel but weaker, as if averaged: 0.5 by 0.5 gives
  // half the strength.
  const auto strength = float(std::sqrt(cellHeight / down * cellWidth / across));
  const LongRect cells = {int32_t(area.top / down), int32_t(area.left / across), int32_t(area.bottom / down),
                          int32_t(area.right / across)};
  const Field coarse =
      MakeField(cells.InsetByPoint({-4, -4}), [=](LongPoint cell) { return strength * NoiseAt(cell, seed); });
  return Enlarged(coarse, area, down, across);
}
