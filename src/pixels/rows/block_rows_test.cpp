/*
 * Checks block sums, covered means, replication and bit zooming on small planes with different
 * memory layouts, against values worked out by hand or by a rule for each position. The first test
 * reuses its result plane, so the order of its steps matters.
 */
#include "pixels/rows/block_rows.h"

#include <gmock/gmock.h>

#include "pixels/rows/bit_rows.h"
#include "pixels/testing/test_block.h"

namespace rows {
namespace {

using testing::ElementsAre;

TEST(BlockRows, BlocksAreSummedAndAveraged) {
  // Blocks of 2 by 3 sum to 6 * 100 = 600 and 6 * 255 = 1530. Both exceed a byte, which tells the
  // wrapped sum from the whole one that indexes the table.
  const PixelRule rule = [](LongPoint at) -> uint8_t { return at.h < 3 ? 100 : 255; };
  const TestBlock from({2, 9}, rule, Layout::kEveryThirdByte);
  const LongPoint block{2, 3};
  TestBlock to({7, 7, 7});
  SumBlocks(from.Samples(), to.Samples(), {1, 3}, block);
  EXPECT_THAT(to.FirstRow(), ElementsAre(600 % 256, 1530 % 256, 1530 % 256));

  std::vector<uint8_t> table(1531);
  table[600] = 1;
  table[1530] = 2;
  SumBlocksThroughTable(from.Samples(), to.Samples(), {1, 3}, block, table);
  EXPECT_THAT(to.FirstRow(), ElementsAre(1, 2, 2));

  // The third block counts no samples, so it must keep the 2 that the table left there.
  const TestBlock samples({10, 255, 255, 20, 25, 255, 255, 255, 255});
  AverageCoveredSamples(samples.Samples(), TestBlock({1, 2, 0}).Samples(), to.Samples(), {1, 3}, {1, 3});
  EXPECT_THAT(to.FirstRow(), ElementsAre(10, 23, 2));
}

TEST(BlockRows, SamplesBecomeBlocks) {
  const TestBlock from({3, 5}, Noise(1), Layout::kPaddedRows);
  TestBlock blocks({6, 15}, Everywhere(0), Layout::kEveryThirdByte);
  ReplicateBlocks(from.Samples(), blocks.Samples(), from.Size(), {2, 3});
  EXPECT_TRUE(blocks.Shows([](LongPoint at) { return Noise(1)({at.v / 2, at.h / 3}); }));

  TestBlock part({5, 9}, Everywhere(0), Layout::kPaddedRows);
  ReplicateZoomed(from.Samples(), part.Samples(), part.Size(), {1, 3}, 4);
  EXPECT_TRUE(part.Shows([](LongPoint at) { return Noise(1)({(at.v + 1) / 4, (at.h + 3) / 4}); }));
}

TEST(BlockRows, BitsAreZoomedWithoutTouchingOthers) {
  const uint8_t bits[] = {0b111'01100};
  const TestBlock samples({0, 1, 127, 128, 255});
  const auto zoomed = [](auto zoom) {
    uint8_t rows[] = {0xFF, 0xFF, 0xFF, 0xFF};
    zoom(BitPlane{rows, 2, 4});
    // Factor 2 also doubles the row, so both rows must agree.
    EXPECT_EQ(rows[0] << 8 | rows[1], rows[2] << 8 | rows[3]);
    return rows[0] << 8 | rows[1];
  };
  const LongPoint size{1, 5};
  // The four leading and two trailing ones lie outside the ten zoomed bits and must survive.
  EXPECT_EQ(zoomed([&](BitPlane to) { ZoomBitRows({bits, 0, 3}, to, size, 2); }), 0b1111'0011110000'11);
  EXPECT_EQ(zoomed([&](BitPlane to) { ZoomMaskToBits(samples.Samples(), to, size, 2, 128); }),
            0b1111'0000001111'11);
  // Of the samples, 1 and 127 lie within 1 to 127, so just their four bits are cleared.
  EXPECT_EQ(zoomed([&](BitPlane to) { ClearZoomedBits(samples.Samples(), to, size, 2, 1, 127); }),
            0b1111'1100001111'11);
}

}  // namespace
}  // namespace rows
