/*
 * Reduces blocks of samples to pixels by way of their sums, or spreads pixels over blocks.
 */
#include "pixels/masks/rows/block_rows.h"

#include "pixels/rows/arithmetic.h"

namespace rows {
namespace {

void ForEachBlockSum(ConstPlane from, LongPoint size, LongPoint block, auto visit) {
  for (LongPoint at; at.v < size.v; ++at.v) {
    for (at.h = 0; at.h < size.h; ++at.h) {
      const ConstPlane samples = from.From({at.v * block.v, at.h * block.h});
      int sum = 0;
      for (int v = 0; v < block.v; ++v) {
        for (int h = 0; h < block.h; ++h) sum += samples[{v, h}];
      }
      visit(at, sum);
    }
  }
}

}  // namespace

void SumBlocksThroughTable(ConstPlane from, Plane to, LongPoint size, LongPoint block,
                           std::span<const uint8_t> table) {
  ForEachBlockSum(from, size, block, [&](LongPoint at, int sum) { to[at] = table[sum]; });
}

void AverageCoveredSamples(ConstPlane from, ConstPlane covered, Plane to, LongPoint size, LongPoint block) {
  ForEachBlockSum(from, size, block, [&](LongPoint at, int sum) {
    const int count = covered[at];
    // The uncovered samples each put 255 into the sum, which is taken out again, and count / 2
    // rounds to nearest. Covered samples of 10, 20 and 30 in a 2 by 2 block give (315 + 1 - 255) /
    // 3 = 20.
    if (count > 0) to[at] = ClampToByte((sum + count / 2 - (block.v * block.h - count) * 255) / count);
  });
}

void ReplicateBlocks(ConstPlane from, Plane to, LongPoint size, LongPoint block, LongPoint phase) {
  for (int v = 0; v < size.v; ++v) {
    // With a block width of 4 and a phase of 3, column 0 reads source column 0 and column 1 reads
    // 1.
    for (int h = 0; h < size.h; ++h) to[{v, h}] = from[{(v + phase.v) / block.v, (h + phase.h) / block.h}];
  }
}

}  // namespace rows
