#pragma once

#include <cstdint>
#include <optional>

#include "pixels/rows/plane.h"

// Any steps will do, so the routines that run along rows run in any direction on a mirrored or transposed
// plane.
namespace rows {

// `part` is counted from the corner of the rectangle in which the ellipse is inscribed.
void RenderEllipseCoverage(Plane to, const LongRect& part, LongPoint ellipseSize);
// 0 or 255, if all of the part has it.
std::optional<uint8_t> UniformEllipseCoverage(const LongRect& part, LongPoint ellipseSize);

enum class MaskBlock { kEmpty, kBelowHalf, kMixed, kAboveHalf, kFull };
MaskBlock ClassifyMaskBlock(ConstPlane mask, LongPoint size);

// These take the mask, or its inverse, from `to`, which stops at 0.
void SubtractMask(ConstPlane mask, Plane to, LongPoint size);
void SubtractInverseMask(ConstPlane mask, Plane to, LongPoint size);

// No sample stays more than `decay` below the one to its left.
void DecayMaxAlongLines(Plane pixels, LongPoint size, int decay);

enum class Distances { kKeep, kWrite };
// A nearness falls by one with each step to the right, but not to 0. Where it is at least the pixel's own,
// the pixel takes the label from where it came.
void PropagateNearest(Plane nearness, Plane labels, LongPoint size, Distances distances);

// How far `a` stands above, or below, both others.
void ChannelExcess(ConstPlane a, ConstPlane b, ConstPlane c, Plane to, LongPoint size);
void ChannelDeficit(ConstPlane a, ConstPlane b, ConstPlane c, Plane to, LongPoint size);

}  // namespace rows
