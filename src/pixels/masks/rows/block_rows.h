#pragma once

#include <cstdint>
#include <span>

#include "pixels/rows/plane.h"

// Between pixels and blocks of samples. `size` is the destination's; any steps will do.
namespace rows {

// Each pixel is the table's entry for the sum of its block.
void SumBlocksThroughTable(ConstPlane from, Plane to, LongPoint size, LongPoint block,
                           std::span<const uint8_t> table);
// The mean of a block's covered samples, given how many they are; the others are 255. Pixels without any
// stay.
void AverageCoveredSamples(ConstPlane from, ConstPlane covered, Plane to, LongPoint size, LongPoint block);
// Each pixel fills a block. `phase` is how much of the first blocks lies above and left of the destination.
void ReplicateBlocks(ConstPlane from, Plane to, LongPoint size, LongPoint block, LongPoint phase = {});

}  // namespace rows
