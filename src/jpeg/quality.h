#pragma once

#include "jpeg/header.h"

namespace jpeg {

inline constexpr int kLowestQuality = -2;
inline constexpr int kHighestQuality = 8;

// What a quality index stands for.
struct QualityLevel {
  int scale16 = 0;         // multiplies the base tables; 65536 is 1
  bool subsample = false;  // colour differences at half the resolution, both ways
};
QualityLevel LevelOfQuality(int quality);

enum class TableKind { kLuminance, kChroma };

// Coefficients below half of `deadZone` are dropped; the others are coded in the steps of `written`, which
// are never coarser and are what the file shows.
struct Quantisers {
  QuantisationTable written{};
  QuantisationTable deadZone{};
};
Quantisers QuantisersFor(int quality, TableKind kind, int columns, int rows);

// The lowest quality that keeps as much detail as the file of `header` did, or else the highest.
int QualityMatching(const Header& header);

}  // namespace jpeg
