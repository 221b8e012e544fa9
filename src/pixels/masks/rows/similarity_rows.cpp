/*
 * Counts color features in histograms, and judges pixels by a table for each feature. With two or
 * three planes both go through VisitFeatures, so a feature's number picks the matching histogram
 * and table. ApplySimilarity writes the similarities; ApplyChannelTable only lowers what is there,
 * so it has to come after.
 */
#include "pixels/masks/rows/similarity_rows.h"

#include <algorithm>

#include "pixels/rows/byte_rows.h"
#include "pixels/rows/sample_loop.h"

namespace rows {
namespace {

// Calls visit(feature, its value) for each.
[[gnu::always_inline]] inline void VisitFeatures(auto visit, uint8_t a, uint8_t b, uint8_t c) {
  const std::array<uint8_t, 6> features = ColorFeatures(a, b, c);
  for (int i = 0; i < 6; ++i) visit(i, features[i]);
}

// Features 2 and 5 are left out, so their histograms and tables are not touched for two planes.
[[gnu::always_inline]] inline void VisitFeatures(auto visit, uint8_t a, uint8_t b) {
  visit(0, a);
  visit(1, b);
  visit(3, HalfDifference(a, b));
  visit(4, (a + b) / 2);
}

}  // namespace

void AccumulateColorHistograms(std::span<const ConstPlane> from, LongPoint size, CountedPixels counted,
                               ColorHistograms& counts) {
  const auto count = [&](int feature, uint8_t value) { ++counts[feature][value]; };
  switch (from.size()) {
    // A lone plane's values count as feature 0, matching tables[0] in ApplySimilarity.
    case 1: return AccumulateHistogram(from[0], size, counted, counts[0]);
    case 2:
      return counted.ForEach(size, [&](LongPoint at) { VisitFeatures(count, from[0][at], from[1][at]); });
    case 3:
      return counted.ForEach(
          size, [&](LongPoint at) { VisitFeatures(count, from[0][at], from[1][at], from[2][at]); });
  }
}

void ApplySimilarity(std::span<const ConstPlane> from, Plane to, LongPoint size,
                     const SimilarityTables& tables) {
  const auto judge = [tables = tables.data()](uint8_t& similarity, auto... samples) {
    // The least similar feature decides, and no table entry can lift the result above this.
    unsigned least = kFullySimilar;
    VisitFeatures(
        [&](int feature, uint8_t value) { least = std::min<unsigned>(least, tables[feature][value]); },
        samples...);
    similarity = static_cast<uint8_t>(least);
  };
  switch (from.size()) {
    // With no planes to judge by, every pixel is fully similar.
    case 0: return FillRows(to, size, kFullySimilar);
    case 1: return MapRows(from[0], to, size, tables[0]);
    case 2: return LookUpEachSample(size, judge, to, from[0], from[1]);
    default: return LookUpEachSample(size, judge, to, from[0], from[1], from[2]);
  }
}

void ApplyChannelTable(ConstPlane from, Plane similarities, LongPoint size, const MapTable& table) {
  // Taking the lesser lets several channels be applied in turn, in any order.
  const auto lower = [&table](uint8_t sample, uint8_t& similarity) {
    similarity = std::min(similarity, table[sample]);
  };
  LookUpEachSample(size, lower, from, similarities);
}

}  // namespace rows
