/*
 * Counts the samples, or the luminosities, of the pixels that CountedPixels visits; for a palette
 * the luminosities are counted from the index counts, without the pixels.
 */
#include "pixels/masks/rows/histogram_rows.h"

#include "pixels/rows/arithmetic.h"
#include "pixels/rows/tone_tables.h"

namespace rows {

void AccumulateHistogram(ConstPlane from, LongPoint size, CountedPixels counted, Histogram& counts) {
  counted.ForEach(size, [&](LongPoint at) { ++counts[from[at]]; });
}

void AccumulateLuminanceHistogram(std::span<const ConstPlane> from, LongPoint size, CountedPixels counted,
                                  Histogram& counts) {
  counted.ForEach(size, [&](LongPoint at) {
    const uint8_t luminosity = Luminosity(from[0][at], from[1][at], from[2][at]);
    // Without the size test, three planes would be read past their end.
    ++counts[from.size() > 3 ? Product(luminosity, from[3][at]) : luminosity];
  });
}

void AccumulatePaletteLuminanceHistogram(const Histogram& indexes, const std::array<MapTable, 3>& colors,
                                         Histogram& counts) {
  // Several indexes may share a luminosity, so their counts add up.
  for (int i = 0; i < 256; ++i) counts[Luminosity(colors[0][i], colors[1][i], colors[2][i])] += indexes[i];
}

}  // namespace rows
