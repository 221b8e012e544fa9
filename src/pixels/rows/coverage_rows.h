#pragma once

#include <cstdint>
#include <span>

#include "pixels/rows/noise.h"
#include "pixels/rows/plane.h"

// The arithmetic of masks and transparencies, in which 255 covers fully. `size` is {rows, columns}. A result
// may go to the very plane that an operand comes from.
namespace rows {

void ScaleRows(Plane pixels, LongPoint size, uint8_t factor);

// With none inverted the intersection, with all three the union.
struct Inversions {
  bool first = false;
  bool second = false;
  bool result = false;
};
void MultiplyMasks(ConstPlane first, ConstPlane second, Plane to, LongPoint size, Inversions inversions);

// Turns light into its share of light and darkness together, from 0 to 255. Nothing of both gives 255.
void ShareOfLight(ConstPlane dark, Plane light, LongPoint size);

void FillWhereEmpty(ConstPlane mask, Plane to, LongPoint size, uint8_t value);
// Each sample becomes 255 or 0 by the noise at its place; the block's corner lies at `origin`. 0 stays 0.
void DissolveMask(Plane mask, LongPoint size, LongPoint origin, const NoiseBuffer& noise);

// What painting through a mask does to a coverage.
void UniteCoverage(ConstPlane mask, Plane coverage, LongPoint size);
// These also turn the mask into the share that the paint has in the new colour.
void PaintCoverage(Plane mask, Plane coverage, LongPoint size);
void PaintCoverageBehind(Plane mask, Plane coverage, LongPoint size);
// Only a pixel that vanishes takes the paint's colour.
void EraseCoverage(Plane mask, Plane coverage, LongPoint size);
void RevertCoverage(ConstPlane sourceCoverage, Plane mask, Plane coverage, LongPoint size);

// Scales the coverage by table[brightness], as far as the mask says; one without data is 255 everywhere. The
// brightness comes from one plane, from three as a luminosity, or from four as that times the fourth.
void ScaleCoverageByTable(std::span<const ConstPlane> from, Plane coverage, ConstPlane mask, LongPoint size,
                          const MapTable& table);

// A colour "against a matte" is the colour as it looks, with its coverage, on that background.
enum class Matte : uint8_t { kBlack = 0, kGray = 128, kWhite = 255 };

void ApplyMatte(Matte matte, ConstPlane colors, ConstPlane coverage, Plane to, LongPoint size);
void RemoveMatte(Matte matte, ConstPlane colors, ConstPlane coverage, Plane to, LongPoint size);

struct MattedColors {
  Matte matte = Matte::kBlack;
  ConstPlane colors;
  ConstPlane coverage;
};

// The destination approaches, by the mask, itself as seen through the colours.
void CompositeMatted(const MattedColors& from, Plane to, ConstPlane mask, LongPoint size);
// The destination approaches the plain colours by the mask alone, wherever they have any coverage.
void BlendUnmatted(const MattedColors& from, Plane to, ConstPlane mask, LongPoint size);

// From samples to amounts of light and back. `inverse` has an entry for every amount up to the largest.
struct LinearBlendTables {
  std::span<const uint16_t, 256> forward;
  std::span<const uint8_t> inverse;
};

// Blends amounts of light. A source with both steps 0 is one value.
void BlendLinear(ConstPlane from, Plane to, ConstPlane mask, LongPoint size, const LinearBlendTables& tables);
// The plain colours, by their coverage times the mask.
void CompositeMattedLinear(const MattedColors& from, Plane to, ConstPlane mask, LongPoint size,
                           const LinearBlendTables& tables);

}  // namespace rows
