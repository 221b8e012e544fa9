/*
 * Turns a quality number into quantiser steps, and finds the number that suits an existing file.
 * QuantisersFor scales a base table, chosen by kind, subsampling and image size, into two steps
 * for each coefficient: one that sets the dead zone and a capped one that is written to the file.
 * QualityMatching runs this for one quality after another and compares the results with the file's
 * first table. Changing a scale, base or cap therefore also changes which files are recognised.
 */
#include "jpeg/quality.h"

#include <algorithm>
#include <initializer_list>

#include "core/failure.h"
#include "core/fixed_point.h"
#include "jpeg/common/block.h"

namespace jpeg {
namespace {

constexpr int Scale16(double scale) {
  return static_cast<int>(scale * kFixedOne + 0.5);
}

// The scale steps back up where subsampling ends, since the files grow there anyway.
constexpr QualityLevel kLevels[] = {{Scale16(1.5), true},    {Scale16(1.3), true},   {Scale16(1.0), true},
                                    {Scale16(0.76), true},   {Scale16(0.5), true},   {Scale16(0.65), false},
                                    {Scale16(0.4), false},   {Scale16(0.25), false}, {Scale16(0.15), false},
                                    {Scale16(0.075), false}, {Scale16(0.025), false}};

// The steps are in zigzag order. `rest` fills what `head` leaves open: 15 steps for chroma are
// followed by 49 times 103. `head` may hold at most kBlockSize steps.
constexpr QuantisationTable Table(std::initializer_list<uint16_t> head, uint16_t rest) {
  QuantisationTable table{};
  std::fill(std::copy(head.begin(), head.end(), table.begin()), table.end(), rest);
  return table;
}

// Large images are seen at a smaller size, and do with less of the finest detail.
struct BaseTables {
  QuantisationTable normal;
  QuantisationTable large;
};
// One side of this length is enough for the image to count as large.
constexpr int kLargeSide = 1300;

constexpr BaseTables kLuminanceBases = {
    Table({16, 11, 11, 11, 12, 11, 16, 12, 12, 16, 23, 15, 13, 15, 23, 27, 20, 16,
           16, 20, 27, 31, 25, 25, 27, 25, 25, 31, 40, 31, 35, 34, 34, 35, 31, 40,
           40, 47, 49, 52, 49, 47, 40, 63, 63, 68, 68, 63, 63, 92, 90, 90, 90, 92},
          103),
    Table({16, 11, 11, 17, 12, 17, 27, 16, 16, 27, 34, 26, 21, 26, 34, 42, 35, 34, 34, 35, 42, 56, 48, 48, 48,
           48, 48, 56, 72, 59, 59, 59, 59, 59, 59, 72, 76, 72, 72, 72, 72, 72, 76, 88, 88, 88, 88, 88, 88},
          103)};
constexpr BaseTables kChromaBases = {Table({17, 18, 18, 32, 29, 32, 60, 40, 40, 60, 88, 70, 58, 70, 88}, 103),
                                     Table({17, 22, 22, 48, 30, 48, 88, 48, 48, 88, 103, 88, 88, 88}, 103)};
constexpr BaseTables kSubsampledChromaBases = {
    Table({17, 15, 15, 17, 19, 17, 21, 18, 18, 21, 27, 22, 26, 22, 27, 34, 27, 29,
           29, 27, 34, 50, 34, 34, 37, 34, 34, 50, 64, 46, 40, 40, 40, 40, 46, 64,
           57, 61, 52, 52, 52, 61, 57, 70, 70, 64, 64, 70, 70, 88, 88, 84, 88, 88},
          103),
    Table({17, 17, 17, 22, 19, 22, 35, 22, 22, 35, 49,  35, 29, 35, 49, 64, 49, 39,
           39, 49, 64, 88, 64, 60, 48, 60, 64, 88, 103, 88, 80, 76, 76, 80, 88},
          103)};

// Caps bind the written step only, never the dead zone. The 255 for the DC value has no effect,
// since Ceiling stays at 93 or below.
constexpr QuantisationTable kLuminanceCaps =
    Table({255, 120, 120, 112, 110, 112, 95, 68, 68, 95, 66, 47, 47, 47, 66,
           39,  28,  28,  28,  28,  39,  34, 23, 23, 23, 23, 23, 34, 17},
          12);
constexpr QuantisationTable kChromaCaps = Table({255, 59, 59, 52, 38, 52, 34, 24, 24, 34, 20, 14, 14, 14, 20,
                                                 20,  14, 14, 14, 14, 20, 17, 12, 12, 12, 12, 12, 17, 17},
                                                12);

int Ceiling(int scale16) {
  // The limits 1.01 and 1.31 lie just above the scales 1.0 and 1.3, which therefore get 85 and 90;
  // only 1.5 gets 93.
  return scale16 <= Scale16(1.01) ? 85 : scale16 <= Scale16(1.31) ? 90 : 93;
}

// On average over the coefficients, so that the many fine ones do not outweigh the few that matter most.
bool IsAsFine(const QuantisationTable& ours, const QuantisationTable& theirs) {
  double ratios = 0;
  // A ratio above 1 means our step is coarser there. Ratios of 0.5 and 1.5 cancel out, and a sum
  // of at most 64 means an average of at most 1.
  for (int k = 0; k < kBlockSize; ++k) ratios += static_cast<double>(ours[k]) / theirs[k];
  return ratios <= kBlockSize;
}

}  // namespace

QualityLevel LevelOfQuality(int quality) {
  // This must come before the lookup. The range of qualities has to match the 11 entries of
  // kLevels, so a new entry needs new bounds as well.
  if (quality < kLowestQuality || quality > kHighestQuality) RaiseFailure(kErrBadParameter);
  return kLevels[quality - kLowestQuality];
}

Quantisers QuantisersFor(int quality, TableKind kind, int columns, int rows) {
  const auto [scale16, subsample] = LevelOfQuality(quality);
  const bool isLuminance = kind == TableKind::kLuminance;
  const BaseTables& bases = isLuminance ? kLuminanceBases : subsample ? kSubsampledChromaBases : kChromaBases;
  // The coarsest level, with a scale of 1.5, uses the tables for large images at any size.
  const bool isLarge = scale16 > Scale16(1.31) || columns >= kLargeSide || rows >= kLargeSide;
  const QuantisationTable& caps = isLuminance ? kLuminanceCaps : kChromaCaps;

  Quantisers quantisers;
  for (int k = 0; k < kBlockSize; ++k) {
    // At a scale of 1.5 a DC base of 16 becomes 20 and not 24, while a base of 11 elsewhere
    // becomes 17.
    const int base = (isLarge ? bases.large : bases.normal)[k];
    // Above a scale of 1 the step of the DC value grows half as fast.
    const int step = k == 0 && scale16 > kFixedOne ? base + ((base * (scale16 - kFixedOne) + kFixedOne) >> 17)
                                                   : (base * scale16 + kFixedOne / 2) >> 16;
    // The lower bound matters at fine scales: 16 * 0.025 rounds to 0, and a step of 0 would later
    // be a divisor.
    quantisers.deadZone[k] = static_cast<uint16_t>(std::clamp(step, 1, Ceiling(scale16)));
    // The written step is never larger than the dead zone's. At a scale of 1 the last luminance
    // coefficient has 85 and 12: values below 42.5 are dropped, the others coded in steps of 12.
    quantisers.written[k] = std::min(quantisers.deadZone[k], caps[k]);
  }
  return quantisers;
}

int QualityMatching(const Header& header) {
  // The first table is taken for luminance, and the header must hold at least one.
  const QuantisationTable& theirs = header.quantisation.front();
  const bool hasFullColour = header.info.components > 1 && !header.subsampled;
  for (int quality = kLowestQuality; quality < kHighestQuality; ++quality) {
    // A file with full colour is never matched to a level that would subsample it.
    if (hasFullColour && LevelOfQuality(quality).subsample) continue;
    // The size goes in because it decides between the normal and the large base table.
    const Quantisers ours =
        QuantisersFor(quality, TableKind::kLuminance, header.info.columns, header.info.rows);
    // Our own files look finer than they are, because they do not show their dead zone.
    if (ours.written == theirs || IsAsFine(ours.deadZone, theirs)) return quality;
  }
  // The highest quality is not compared; it is the answer when no lower one is fine enough.
  return kHighestQuality;
}

}  // namespace jpeg
