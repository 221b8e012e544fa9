/*
 * Combines masks, coverages and colours sample by sample, mostly as a small lambda that
 * ForEachSample runs over the planes. The painting routines update two planes together: the
 * coverage gets its new value, and the mask becomes the share by which the paint's colour should
 * then be mixed in. The matte routines convert between plain colours and colours already mixed
 * with a background, or lay the latter over a destination. The linear variants mix through
 * MixLight, which goes to amounts of light and back.
 */
#include "pixels/rows/coverage_rows.h"

#include <algorithm>

#include "pixels/rows/arithmetic.h"
#include "pixels/rows/sample_loop.h"
#include "pixels/rows/tone_tables.h"

namespace rows {
namespace {

// Cut toward the matte. The coverage is not 0.
constexpr uint8_t PlainColor(int matte, uint8_t color, uint8_t coverage) {
  // On matte 128, colour 100 at coverage 85 gives 128 - 28 * 3 = 44. The clamp is needed because a
  // colour may lie farther from the matte than its coverage allows.
  return ClampToByte(matte + (color - matte) * 255 / coverage);
}

uint8_t MixLight(uint8_t from, uint8_t target, uint8_t share, const LinearBlendTables& tables) {
  // The ends skip the tables, since several samples can share one amount of light and would not
  // come back unchanged.
  if (share == 0) return from;
  if (share == 255) return target;
  const int light = tables.forward[from];
  // The index stays between the two amounts, so `inverse` need reach no further than the largest
  // entry of `forward`.
  return tables.inverse[light + (tables.forward[target] - light) * share / 255];
}

}  // namespace

ROW_ROUTINE void ScaleRows(Plane pixels, LongPoint size, uint8_t factor) {
  ForEachSample(
      size, [=](uint8_t& sample) { sample = Product(factor, sample); }, pixels);
}

ROW_ROUTINE void MultiplyMasks(ConstPlane first, ConstPlane second, Plane to, LongPoint size,
                               Inversions inversions) {
  // XOR with 255 turns a byte x into 255 - x, and XOR with 0 leaves it alone.
  const uint8_t flipFirst = inversions.first ? 255 : 0;
  const uint8_t flipSecond = inversions.second ? 255 : 0;
  const uint8_t flipResult = inversions.result ? 255 : 0;
  const auto multiply = [=](uint8_t a, uint8_t b, uint8_t& out) {
    out = Product(a ^ flipFirst, b ^ flipSecond) ^ flipResult;
  };
  ForEachSample(size, multiply, first, second, to);
}

ROW_ROUTINE void ShareOfLight(ConstPlane dark, Plane light, LongPoint size) {
  const auto share = [](uint8_t d, uint8_t& l) {
    const int sum = d + l;
    // Each of the two was rounded, which must not change what is fully there.
    const bool isWhole = sum >= 254 && sum <= 256;
    // This is worked out even for a sum of 0, hence the divisor of at least 1. Dark 50 and light
    // 50 give 127.5 + 0.5 = 128.
    const float exact = 255.0F * l / std::max(sum, 1) + 0.5F;
    l = sum == 0 ? 255 : isWhole ? l : static_cast<uint8_t>(exact);
  };
  ForEachSample(size, share, dark, light);
}

ROW_ROUTINE void FillWhereEmpty(ConstPlane mask, Plane to, LongPoint size, uint8_t value) {
  ForEachSample(
      size, [=](uint8_t m, uint8_t& out) { out = m == 0 ? value : out; }, mask, to);
}

void DissolveMask(Plane mask, LongPoint size, LongPoint origin, const NoiseBuffer& noise) {
  // The noise is looked up by the place in the image, not in the block, so neighbouring blocks
  // join without a seam.
  for (LongPoint at; at.v < size.v; ++at.v) {
    for (at.h = 0; at.h < size.h; ++at.h)
      mask[at] = mask[at] != 0 && mask[at] >= noise.At(origin + at) ? 255 : 0;
  }
}

ROW_ROUTINE void UniteCoverage(ConstPlane mask, Plane coverage, LongPoint size) {
  ForEachSample(
      size, [](uint8_t m, uint8_t& covered) { covered = Union(m, covered); }, mask, coverage);
}

ROW_ROUTINE void PaintCoverage(Plane mask, Plane coverage, LongPoint size) {
  const auto paint = [](uint8_t& m, uint8_t& covered) {
    // Both old values are needed here, before either is overwritten. Mask 128 over coverage 128
    // unites to 192, and the paint's share is 128 * 255 / 192 = 170.
    const uint8_t united = Union(m, covered);
    m = Quotient(m, united);
    covered = united;
  };
  ForEachSample(size, paint, mask, coverage);
}

ROW_ROUTINE void PaintCoverageBehind(Plane mask, Plane coverage, LongPoint size) {
  const auto paint = [](uint8_t& m, uint8_t& covered) {
    const uint8_t united = Union(m, covered);
    // Behind, the paint has just what it adds to the coverage: for 128 and 128 that is 192 - 128 =
    // 64, a share of 85.
    m = Quotient(united - covered, united);
    covered = united;
  };
  ForEachSample(size, paint, mask, coverage);
}

ROW_ROUTINE void EraseCoverage(Plane mask, Plane coverage, LongPoint size) {
  const auto erase = [](uint8_t& m, uint8_t& covered) {
    const uint8_t left = Product(Inverse(m), covered);
    // Tests the old coverage, so a pixel that was already empty gets 0 unless the mask is full.
    // Mask 254 on coverage 100 leaves 1 * 100 / 255, which is 0, so that pixel vanishes.
    m = m == 255 || (covered != 0 && left == 0) ? 255 : 0;
    covered = left;
  };
  ForEachSample(size, erase, mask, coverage);
}

ROW_ROUTINE void RevertCoverage(ConstPlane sourceCoverage, Plane mask, Plane coverage, LongPoint size) {
  const auto revert = [](uint8_t source, uint8_t& m, uint8_t& covered) {
    const uint8_t brought = Product(source, m);
    // The first part is at most m and the second at most 255 - m, so the sum fits a byte.
    const uint8_t total = brought + Product(Inverse(m), covered);
    // A full mask replaces the colour entirely, even where the source has no coverage and the
    // total is 0.
    m = m == 255 ? 255 : Quotient(brought, total);
    covered = total;
  };
  ForEachSample(size, revert, sourceCoverage, mask, coverage);
}

void ScaleCoverageByTable(std::span<const ConstPlane> from, Plane coverage, ConstPlane mask, LongPoint size,
                          const MapTable& table) {
  mask = MaskOrFull(mask);
  for (LongPoint at; at.v < size.v; ++at.v) {
    for (at.h = 0; at.h < size.h; ++at.h) {
      // Fewer than three planes means that the first alone gives the brightness.
      uint8_t brightness = from.size() < 3 ? from[0][at] : Luminosity(from[0][at], from[1][at], from[2][at]);
      if (from.size() == 4) brightness = Product(from[3][at], brightness);
      coverage[at] = Approach(coverage[at], Product(coverage[at], table[brightness]), mask[at]);
    }
  }
}

ROW_ROUTINE void ApplyMatte(Matte matte, ConstPlane colors, ConstPlane coverage, Plane to, LongPoint size) {
  const auto apply = [back = static_cast<uint8_t>(matte)](uint8_t color, uint8_t covered, uint8_t& out) {
    out = Approach(back, color, covered);
  };
  ForEachSample(size, apply, colors, coverage, to);
}

ROW_ROUTINE void RemoveMatte(Matte matte, ConstPlane colors, ConstPlane coverage, Plane to, LongPoint size) {
  const auto remove = [back = static_cast<uint8_t>(matte)](uint8_t color, uint8_t covered, uint8_t& out) {
    // Below the matte everything is mirrored, so that there is no branch.
    const uint8_t flip = -(color < back);
    // For colour 100 on matte 128 the base is 127 and the distance 155 - 127 = 28. At coverage 85
    // that grows to 84, and 211 flipped back is 44.
    const uint8_t base = back ^ flip;
    out = (base + std::min(Quotient((color ^ flip) - base, covered), Inverse(base))) ^ flip;
  };
  ForEachSample(size, remove, colors, coverage, to);
}

ROW_ROUTINE void CompositeMatted(const MattedColors& from, Plane to, ConstPlane mask, LongPoint size) {
  const auto composite = [back = static_cast<uint8_t>(from.matte)](uint8_t color, uint8_t covered, uint8_t m,
                                                                   uint8_t& out) {
    // The colour already contains its part of the matte, so just the destination's signed distance
    // from it is added. On white, colour 200 at coverage 85 over 0 gives 200 + (85 - 255) = 30.
    const int showing = Approach(back, out, Inverse(covered)) - back;
    out = Approach(out, ClampToByte(color + showing), covered == 0 ? 0 : m);
  };
  ForEachSample(size, composite, from.colors, from.coverage, mask, to);
}

void BlendUnmatted(const MattedColors& from, Plane to, ConstPlane mask, LongPoint size) {
  const auto blend = [back = static_cast<int>(from.matte)](uint8_t color, uint8_t covered, uint8_t m,
                                                           uint8_t& out) {
    if (covered != 0) out = Approach(out, PlainColor(back, color, covered), m);
  };
  ForEachSample(size, blend, from.colors, from.coverage, mask, to);
}

void BlendLinear(ConstPlane from, Plane to, ConstPlane mask, LongPoint size,
                 const LinearBlendTables& tables) {
  ForEachSample(
      size, [&](uint8_t s, uint8_t m, uint8_t& out) { out = MixLight(out, s, m, tables); }, from, mask, to);
}

void CompositeMattedLinear(const MattedColors& from, Plane to, ConstPlane mask, LongPoint size,
                           const LinearBlendTables& tables) {
  const auto composite = [&](uint8_t color, uint8_t covered, uint8_t m, uint8_t& out) {
    // PlainColor divides by the coverage, so empty pixels must leave before it is called.
    if (covered == 0) return;
    out =
        MixLight(out, PlainColor(static_cast<int>(from.matte), color, covered), Product(covered, m), tables);
  };
  ForEachSample(size, composite, from.colors, from.coverage, mask, to);
}

}  // namespace rows
