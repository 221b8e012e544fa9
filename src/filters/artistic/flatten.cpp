/*
 * Smooths without blurring borders: the means of eight squares around a pixel are blended, and
 * those with little variation outweigh the rest by far.
 */
#include "filters/artistic/flatten.h"

#include "filters/base/places.h"

Colors Flatten(const Colors& colors, int radius) {
  const auto squaredLength = [](const Colors& of) {
    return MapFields([](auto... parts) { return ((parts * parts) + ...); }, of[0], of[1], of[2]);
  };
  const Colors means = MapEachField(colors, [=](const Field& field) { return BoxMean(field, radius); });
  const Field calmness = MapFields(
      [](float meanSquare, float squaredMean) {
        // Rounding can push the difference below zero, and the added amount keeps the weight
        // finite in even areas. Through the cube, twice the variance counts an eighth.
        const float variance = std::max(meanSquare - squaredMean, 0.0f) + 0.0003f;
        return 1 / (variance * variance * variance);
      },
      BoxMean(squaredLength(colors), radius), squaredLength(means));

  std::array<LongPoint, 8> squares;
  for (int degrees = 0; LongPoint & square : squares) {
    // The half makes it round to the nearest pixel: at radius 3 the diagonal squares lie 2 rows
    // and 2 columns away.
    square = PixelAtOrBefore(std::polar<double>(radius, RadiansOf(degrees += 45)) + Place(0.5, 0.5));
  }
  return MakeColors(calmness.Area(), [&](LongPoint at) {
    Color sum = {};
    float total = 0;
    for (const LongPoint square : squares) {
      const float weight = calmness[at + square];
      for (size_t plane = 0; plane < sum.size(); ++plane) sum[plane] += weight * means[plane][at + square];
      total += weight;
    }
    return MapColor(sum, [=](float part) { return part / total; });
  });
}
