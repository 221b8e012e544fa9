#pragma once

#include <cstdint>
#include <span>

#include "pixels/rows/plane.h"

// Reducing and enlarging by whole blocks of samples. Any steps will do.
namespace rows {

// Each sample becomes the sum of its block of the source, modulo 256. `size` is the result's.
void SumBlocks(ConstPlane from, Plane to, LongPoint size, LongPoint block);
// The same with the table's entry for the whole sum.
void SumBlocksThroughTable(ConstPlane from, Plane to, LongPoint size, LongPoint block,
                           std::span<const uint8_t> table);
// The mean of the samples that count. The source must be white where they don't, and `counts` says how many
// of each block do; where it is 0, the result stays as it is.
void AverageCoveredSamples(ConstPlane from, ConstPlane counts, Plane to, LongPoint size, LongPoint block);

// Each sample becomes a block. `size` is the source's.
void ReplicateBlocks(ConstPlane from, Plane to, LongPoint size, LongPoint block);
// A part of an enlarged picture. `size` is the result's, and `phase` where it starts in the first sample's
// square.
void ReplicateZoomed(ConstPlane from, Plane to, LongPoint size, LongPoint phase, int factor);

}  // namespace rows
