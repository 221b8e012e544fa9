#pragma once

#include "pixels/masks/rows/histogram_rows.h"

// A colour is judged by six features, and is as similar as the least similar of them.
namespace rows {

inline constexpr uint8_t kFullySimilar = 127;

using ColorHistograms = std::array<Histogram, 6>;
using SimilarityTables = std::array<MapTable, 6>;

constexpr uint8_t HalfDifference(int a, int b) {
  return static_cast<uint8_t>((a - b + 256) >> 1);
}

// The three values and their differences. Two channels have their values (0 and 1), their difference (3) and
// their mean (4); one has only its value.
constexpr std::array<uint8_t, 6> ColorFeatures(uint8_t a, uint8_t b, uint8_t c) {
  return {a, b, c, HalfDifference(a, b), HalfDifference(b, c), HalfDifference(c, a)};
}

// For up to three planes. Without any, everything is fully similar.
void AccumulateColorHistograms(std::span<const ConstPlane> from, LongPoint size, CountedPixels counted,
                               ColorHistograms& counts);
void ApplySimilarity(std::span<const ConstPlane> from, Plane to, LongPoint size,
                     const SimilarityTables& tables);
// Lowers each similarity to the table's entry for the sample.
void ApplyChannelTable(ConstPlane from, Plane similarities, LongPoint size, const MapTable& table);

}  // namespace rows
