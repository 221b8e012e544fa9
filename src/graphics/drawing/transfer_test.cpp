/*
 * Checks copies into small ports, mostly by comparing sketches with one letter for each pixel: r,
 * g and b for the primaries, # for black and . for white. The cases share two tiny sources, one
 * indexed and one of single bits, with bounds that do not start at zero, so that a mix-up of
 * coordinates shows. Where blending or averaging matters, exact pixel values are compared instead.
 */
#include "graphics/drawing/transfer.h"

#include <gmock/gmock.h>

#include "graphics/drawing/drawing.h"
#include "graphics/drawing/pictures.h"
#include "graphics/testing/sketch.h"

namespace {

using platform::Image;
using platform::Pixel;

constexpr RGB16Color kPrimaries[] = {ToRGB16Color(0xFF0000), ToRGB16Color(0x00FF00), ToRGB16Color(0x0000FF)};
// Two rows of three, padded; the last index is beyond the table.
constexpr uint8_t kIndexes[] = {0, 1, 2, 9, 2, 0, 200, 9};
// Each row has four bytes for three pixels, so the 9s are padding. The sketch is rgb over br#:
// index 200 comes out black.
const PixelMapRecord kColors{kIndexes, 4, {10, 20, 12, 23}, PixelDepth::kIndexed, kPrimaries};

constexpr uint8_t kBits[] = {0b0000'0001, 0b0100'0000};
const PixelMapRecord kBitmap{kBits, 2, {0, -7, 1, 9}, PixelDepth::kOneBit};

TEST(Transfer, ModesCombineTheBits) {
  // For kOver, the alpha 0x80 leaves the destination a share of 0x7F: red is 0x0A + 6 = 0x10, and
  // green 0x0A + 0x7F = 0x89.
  const std::pair<TransferMode, Pixel> cases[] = {
      {TransferMode::kCopy, 0xFF0A0A80}, {TransferMode::kOr, 0xFF0EFF80},  {TransferMode::kXor, 0xFF06F580},
      {TransferMode::kBic, 0xFF04F500},  {TransferMode::kAnd, 0xFF080A00}, {TransferMode::kWhite, 0xFFFFFFFF},
      {TransferMode::kOver, 0xFF108980}};
  const Image source({1, 1}, 1, 0x800A0A80);
  for (const auto& [mode, result] : cases) {
    Paper port({1, 1});
    FillRectSolid(port, port.PortRect(), ToRGB16Color(0x0CFF00));
    CopyPixelsBetweenMaps(port, ToPixelMap(source), source.Bounds(), port.PortRect(), {.mode = mode});
    EXPECT_EQ(port.Content().At({}), result) << int(mode);
  }
}

TEST(Transfer, PlacesStretchesAndClips) {
  // In the fourth case, two pixels take three columns at their middles, 0.75 and 2.25, so the
  // green one is left out.
  const struct {
    LongRect from;
    LongRect to;
    Sketch sketch;
  } cases[] = {
      {kColors.bounds, {1, 1, 3, 4}, {"......", ".rgb..", ".br#.."}},
      {kColors.bounds, {0, 0, 2, 6}, {"rrggbb", "bbrr##", "......"}},
      {kColors.bounds, {-1, -2, 3, 4}, {"ggbb..", "rr##..", "rr##.."}},
      {{10, 20, 11, 23}, {0, 0, 1, 2}, {"rb....", "......", "......"}},
      {{11, 19, 14, 22}, {0, 0, 3, 6}, {"..bbrr", "......", "......"}},
      {{0, 0, 3, 6}, {0, 0, 3, 6}, {"......", "......", "......"}},
      {kColors.bounds, {1, 1, 1, 1}, {"......", "......", "......"}},
  };
  for (const auto& [from, to, sketch] : cases) {
    Paper port({3, 6});
    CopyPixelsBetweenMaps(port, kColors, from, to);
    EXPECT_EQ(SketchOf(port), sketch);
  }
}

TEST(Transfer, BitsTakeThePortsColorsUnlessTheyHaveATable) {
  Paper port({2, 3});
  SetForeColorRGB(port, kPrimaries[2]);
  CopyPixelsBetweenMaps(port, kBitmap, {0, 0, 1, 3}, {0, 0, 1, 3});
  PixelMapRecord colored = kBitmap;
  colored.colorTable = kPrimaries;
  CopyPixelsBetweenMaps(port, colored, {0, 0, 1, 3}, {1, 0, 2, 3});
  // Columns 0 to 2 of the bitmap are 1, 0, 1. A 0 takes the foreground colour and a 1 the
  // background; with a table they are indexes, so 0 is red and 1 green.
  EXPECT_EQ(SketchOf(port), (Sketch{".b.", "grg"}));
}

TEST(Transfer, MasksNarrowTheClip) {
  Paper port({3, 3});
  SetClipRegion(port, LongRect{0, 1, 3, 3});
  const Region mask = LongRect{0, 0, 2, 2};
  CopyPixelsBetweenMaps(port, kColors, kColors.bounds, {0, 0, 2, 3}, {.mask = &mask});
  CopyPixelsWithMask(port, kColors, {10, 20, 11, 23}, kBitmap, {0, 0, 1, 3}, {2, 0, 3, 3});
  EXPECT_EQ(SketchOf(port), (Sketch{".g.", ".r.", "..b"}));
}

TEST(Transfer, APortMayBeCopiedOverItself) {
  Paper port({3, 4});
  CopyPixelsBetweenMaps(port, kColors, kColors.bounds, {0, 0, 2, 3});
  SetPortOrigin(port, {5, 5});
  // Row 6 is both read and written, so without a copy of the source the last row would repeat new
  // pixels.
  CopyPixelsBetweenMaps(port, port.GetPortPixMap(), {5, 5, 7, 8}, {6, 6, 8, 9});
  EXPECT_EQ(SketchOf(port), (Sketch{"rgb.", "brgb", ".br#"}));
}

TEST(Transfer, HalftoneAveragesWhatAPixelCovers) {
  Paper port({1, 2});
  CopyPixelsBetweenMaps(port, kColors, kColors.bounds, port.PortRect(), {.stretch = Stretch::kHalftone});
  // The first pixel covers one and a half columns of both rows, three source pixels in area: red
  // 1.5 / 3, green 0.5 / 3, blue 1 / 3.
  EXPECT_EQ(port.Content().At({0, 0}), 0xFF802B55);
  EXPECT_EQ(port.Content().At({0, 1}), 0xFF2B2B55);
}

TEST(Transfer, ABufferOfTheSameRatioIsNeverStretched) {
  Paper buffer({1, 3}, 1.5);
  const Pixel stripes[] = {0xFFFF0000, 0xFF00FF00, 0xFF0000FF, 0xFF000000, 0xFFFF0000};
  buffer.PaintRows(buffer.Content().DeviceBounds(),
                   [&](LongPoint, std::span<Pixel> row) { std::ranges::copy(stripes, row.begin()); });

  Paper port({1, 4}, 1.5);
  // The buffer is five device pixels wide and the target only four, as 1.5 rounds up to 2 and the
  // right side is at 6. The fifth stripe is dropped, and the others are not squeezed.
  CopyPixelsBetweenMaps(port, buffer.GetPortPixMap(), buffer.PortRect(), {0, 1, 1, 4});
  EXPECT_EQ(SketchOf(port), (Sketch{"..rgb#", "..rgb#"}));
}

TEST(Transfer, SmallTilesRepeatFromZeroAndLargeOnesFromTheRectangle) {
  // The rectangle starts at -6. Width 4 has its red at -4 and 0, both multiples of 4, while width
  // 9 has it at -6 itself.
  for (const auto& [width, row] :
       {std::pair(3, "..r##r##r##."), std::pair(9, "..r########."), std::pair(4, "..##r###r##.")}) {
    Paper port({1, 12});
    SetPortOrigin(port, {0, -8});
    Image tile({1, width}, 1, platform::kBlackPixel);
    tile.Row(0)[0] = 0xFFFF0000;
    FillRectWithPixPattern(port, {0, -6, 1, 3}, tile);
    EXPECT_EQ(SketchOf(port), Sketch{row}) << width;
  }
}

}  // namespace
