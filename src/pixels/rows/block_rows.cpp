/*
 * Shrinks planes by turning whole blocks of samples into one, and enlarges them by repeating
 * samples. The reducing functions share one walk over the result, which hands each block's 64-bit
 * sum to a small function that wraps it, looks it up or turns it into a mean.
 */
#include "pixels/rows/block_rows.h"

#include "pixels/rows/arithmetic.h"
#include "pixels/rows/byte_rows.h"

namespace rows {
namespace {

// Calls store(sum of the block, the sample's place).
void ForEachBlockSum(ConstPlane from, LongPoint size, LongPoint block, auto store) {
  for (LongPoint at; at.v < size.v; ++at.v) {
    for (at.h = 0; at.h < size.h; ++at.h) {
      store(SumRows(from.From({at.v * block.v, at.h * block.h}), block), at);
    }
  }
}

}  // namespace

void SumBlocks(ConstPlane from, Plane to, LongPoint size, LongPoint block) {
  ForEachBlockSum(from, size, block, [to](int64_t sum, LongPoint at) { to[at] = static_cast<uint8_t>(sum); });
}

void SumBlocksThroughTable(ConstPlane from, Plane to, LongPoint size, LongPoint block,
                           std::span<const uint8_t> table) {
  // The table needs an entry for every sum that can occur, up to 255 times the block's area.
  ForEachBlockSum(from, size, block, [to, table](int64_t sum, LongPoint at) { to[at] = table[sum]; });
}

void AverageCoveredSamples(ConstPlane from, ConstPlane counts, Plane to, LongPoint size, LongPoint block) {
  const int area = block.v * block.h;
  ForEachBlockSum(from, size, block, [=](int64_t sum, LongPoint at) {
    const int count = counts[at];
    // Takes out the 255 that each uncounted sample brought into the sum, and rounds by half the
    // count. For 255, 20 and 25 with count 2, (300 + 1 - 255) / 2 gives 23.
    if (count > 0) to[at] = ClampToByte(static_cast<int>(sum + count / 2 - (area - count) * 255) / count);
  });
}

void ReplicateBlocks(ConstPlane from, Plane to, LongPoint size, LongPoint block) {
  for (int v = 0; v < block.v; ++v) {
    for (int h = 0; h < block.h; ++h) {
      // Each pass writes the whole source to one place within the blocks.
      CopyRows(from, {&to[{v, h}], to.rowStep * block.v, to.columnStep * block.h}, size);
    }
  }
}

void ReplicateZoomed(ConstPlane from, Plane to, LongPoint size, LongPoint phase, int factor) {
  for (int v = 0; v < size.v; ++v) {
    for (int h = 0; h < size.h; ++h) to[{v, h}] = from[{(v + phase.v) / factor, (h + phase.h) / factor}];
  }
}

}  // namespace rows
