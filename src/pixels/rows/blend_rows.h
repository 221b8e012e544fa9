#pragma once

#include <array>
#include <cstdint>

#include "pixels/rows/plane.h"

// One plane onto another, by a mode that treats each channel by itself. `size` is {rows, columns}.
namespace rows {

enum class Blend {
  kNormal,
  kDarken,
  kLighten,
  kMultiply,
  kScreen,
  kOverlay,
  kHardLight,
  kSoftLight,
  kDifference,
  kDissolve,  // the source wherever the coverage is at least half
  // These read no source.
  kDodgeShadows,
  kDodgeMidtones,
  kDodgeHighlights,
  kBurnShadows,
  kBurnMidtones,
  kBurnHighlights,
  kDesaturate,
  kSaturate,
};

struct CompositeRowBlock {
  LongPoint size;
  ConstPlane source;  // without data: `constant` everywhere
  uint8_t constant = 0;
  Plane destination;
  ConstPlane mask;  // without data: 255 everywhere
  uint8_t opacity = 255;
};

// Normal, multiply, screen and hard light round in more than one way, depending on which operands are planes.
// Merged images are stored, so each way has to stay.
void BlendRows(Blend blend, const CompositeRowBlock& block);

// Any other mode: the table has the new sample for each pair, at source * 256 + destination.
void BlendRowsThroughTable(const CompositeRowBlock& block, const std::array<uint8_t, 65536>& table);

// The destination approaches the source, or the value, by the mask.
void BlendRowsMasked(ConstPlane from, Plane to, ConstPlane mask, LongPoint size);
void BlendValueMasked(uint8_t value, Plane to, ConstPlane mask, LongPoint size);

enum class BitBlend { kReplace, kDarken, kLighten };

// Changes only the bits whose mask is at least 128; all of them when the mask has no data.
void BlendBitRows(BitBlend blend, ConstBitPlane from, BitPlane to, ConstPlane mask, LongPoint size);

// The destination becomes (destination +- source) * 1000 / scale + offset, within 0 to 255. The scale is
// positive.
void AddRows(ConstPlane from, Plane to, LongPoint size, int scale, int offset);
void SubtractRows(ConstPlane from, Plane to, LongPoint size, int scale, int offset);
void ExclusiveOrRows(ConstPlane from, Plane to, LongPoint size);

}  // namespace rows
