/*
 * Draws on small ports and compares the result with sketches, which hold one character for each
 * device pixel. The table of figures serves two tests: one compares the exact pixels, the other
 * checks at several ratios that drawing a figure twice with PenMode::kXor restores what was there.
 * Further tests cover pen modes, patterns, neighbouring areas and very large shapes. The last ones
 * check that port state is restored and that indexed ports store and show what was drawn.
 */
#include "graphics/drawing/drawing.h"

#include <gmock/gmock.h>

#include <cstdlib>
#include <functional>

#include "graphics/drawing/shapes.h"
#include "graphics/testing/sketch.h"
#include "testing/printers.h"

namespace {

constexpr double kRatios[] = {1, 1.25, 1.5, 1.75, 2};

// Sets only the size and the location of the pen, so the mode and pattern a test chose before
// still apply.
void DrawLine(GraphicsPort& port, LongPoint from, LongPoint to, LongPoint nib = {1, 1}) {
  SetPenSize(port, nib);
  MovePenTo(port, from);
  DrawLineTo(port, to);
}

struct Figure {
  const char* name;
  std::function<void(GraphicsPort&)> draw;
  // Its rows must be equally long, as the first one gives the width of the port.
  Sketch sketch;
};

// Built on the first call and then kept, so the reference stays valid for every test.
const std::vector<Figure>& Figures() {
  static const std::vector<Figure> figures = {
      {"dot",
       [](GraphicsPort& port) {
         DrawLine(port, {1, 1}, {1, 1}, {1, 2});
       },
       {"....", ".##.", "...."}},
      {"thick line to the left",
       [](GraphicsPort& port) {
         DrawLine(port, {1, 4}, {1, 1}, {2, 2});
       },
       {".......", ".#####.", ".#####."}},
      {"flat line",
       [](GraphicsPort& port) {
         // The line spans 7 columns in 3 rows, so each row holds a run: 2, 3 and 2 pixels.
         DrawLine(port, {2, 0}, {0, 6});
       },
       {".....##", "..###..", "##....."}},
      {"steep wide line",
       [](GraphicsPort& port) {
         // With 3 rows down and 1 column sideways, the line moves over at row 2, where two thirds
         // of a column rounds up to 1.
         DrawLine(port, {0, 0}, {3, 1}, {1, 2});
       },
       {"##..", "##..", ".##.", ".##."}},
      {"frame",
       [](GraphicsPort& port) {
         SetPenSize(port, {1, 2});
         FrameRectWithPen(port, {0, 0, 4, 6});
       },
       {"######.", "##..##.", "##..##.", "######."}},
      {"frame that is all rim",
       [](GraphicsPort& port) {
         // Insetting a 2 x 2 rectangle by 3 leaves no inside to take away.
         SetPenSize(port, {3, 3});
         FrameRectWithPen(port, {0, 1, 2, 3});
       },
       {".##.", ".##.", "...."}},
      {"frame of a region",
       [](GraphicsPort& port) {
         // The pixel at {2, 3} belongs to the frame although its four neighbours lie in the
         // region. Without it, the frame would be joined only by a corner at the bend.
         FrameRegion(port, Region({0, 0, 3, 7}) | LongRect{0, 0, 5, 4});
       },
       {"#######", "#.....#", "#..####", "#..#...", "####..."}},
      {"oval",
       [](GraphicsPort& port) {
         PaintOval(port, {0, 0, 5, 8});
       },
       {"..####..", "########", "########", "########", "..####.."}},
      {"oval frame",
       [](GraphicsPort& port) {
         FrameOvalByMidpoint(port, {0, 0, 5, 8});
       },
       {"..####..", ".#....#.", "#......#", ".#....#.", "..####.."}},
      {"flat oval frame",
       [](GraphicsPort& port) {
         // An oval one row high has a vertical radius of 0, and its frame must still reach both
         // ends.
         FrameOvalByMidpoint(port, {0, 0, 1, 6});
       },
       {"######.", "......."}},
      {"polygon that winds twice",
       [](GraphicsPort& port) {
         // Row 1 is crossed at 0, 1, 3 and 5, and the part from 1 to 3 is wound twice. It stays
         // filled, where counting crossings as even or odd would leave a hole.
         const LongPoint corners[] = {{0, 0}, {0, 3}, {3, 3}, {3, 1}, {1, 1}, {1, 5}, {2, 5}, {2, 0}};
         PaintRegion(port, PolygonRegion(corners));
       },
       {"###..", "#####", ".##.."}},
  };
  return figures;
}

TEST(Drawing, FiguresCoverTheirPixelsExactlyOnce) {
  for (const Figure& figure : Figures()) {
    // In kXor mode a pixel painted twice would turn blank again and break the sketch, which kCopy
    // could not show.
    for (const PenMode mode : {PenMode::kCopy, PenMode::kXor}) {
      Paper port({int32_t(figure.sketch.size()), int32_t(figure.sketch[0].size())});
      SetPenMode(port, mode);
      figure.draw(port);
      EXPECT_EQ(SketchOf(port), figure.sketch) << figure.name;
    }
  }
}

TEST(Drawing, XorTwiceRestoresAtEveryRatio) {
  for (const double ratio : kRatios) {
    Paper port({8, 8}, ratio);
    // Each column gets a different colour. The largest factor, 7, gives 0xD9F531, so no component
    // carries over into the next.
    for (int32_t h = 0; h < 8; ++h)
      FillRectSolid(port, {0, h, 8, h + 1}, ToRGB16Color(0x1F2307 * uint32_t(h)));
    const platform::Image before = port.Content();
    for (const Figure& figure : Figures()) {
      // Set anew for each figure, because some change the pen's size and lines move its location.
      SetPenState(port, {.mode = PenMode::kXor, .pattern = kGrayPattern});
      figure.draw(port);
      // Without this check, a figure that draws nothing would pass the one for restoring.
      EXPECT_NE(port.Content(), before) << figure.name << " at " << ratio;
      figure.draw(port);
      EXPECT_EQ(port.Content(), before) << figure.name << " at " << ratio;
    }
  }
}

TEST(Drawing, XorShowsOnEveryGray) {
  Paper port({1, 1});
  SetPenMode(port, PenMode::kXor);
  for (int level = 0; level < 256; ++level) {
    FillRectSolid(port, port.PortRect(), ToRGB16Color(uint32_t(level) * 0x010101));
    PaintRegion(port, port.PortRect());
    // The bound is tight: levels from 0x40 to 0xBF move by exactly 64. The others move further, at
    // least from 0x3F to 0xC0, which is 129.
    EXPECT_GE(std::abs(ComputeLuminance(port.Content().At({})) - level), 64) << level;
    PaintRegion(port, port.PortRect());
    EXPECT_EQ(ComputeLuminance(port.Content().At({})), level);
  }
}

// The pattern's row starts with a background pixel. Where a mode leaves a pixel alone, the '#' of
// the new port remains, and kXor turns that into '.'.
TEST(Drawing, PenModesUseThePatternsTwoHalves) {
  const std::pair<PenMode, std::string> cases[] = {
      {PenMode::kCopy, "grgr"}, {PenMode::kOr, "#r#r"}, {PenMode::kXor, ".#.#"}, {PenMode::kBic, "#g#g"}};
  for (const auto& [mode, row] : cases) {
    OffscreenPort port({0, 0, 1, 4});
    SetForeColorRGB(port, ToRGB16Color(0xFF0000));
    SetBackColorRGB(port, ToRGB16Color(0x00FF00));
    SetPenState(port, {.mode = mode, .pattern = kGrayPattern});
    PaintRegion(port, port.PortRect());
    EXPECT_EQ(SketchOf(port), Sketch{row});
  }
}

TEST(Drawing, PatternsCountLogicalPixelsAndIgnoreTheOrigin) {
  Paper port({2, 3}, 2);
  // An odd origin makes a difference visible: counted from the coordinates, the pattern would be
  // shifted by one column.
  SetPortOrigin(port, {0, -7});
  FillRectWithPattern(port, kWideOpenRect, kGrayPattern);
  EXPECT_EQ(SketchOf(port), (Sketch{"..##..", "..##..", "##..##", "##..##"}));
}

TEST(Drawing, NeighboursNeitherOverlapNorLeaveAGap) {
  for (const double ratio : kRatios) {
    Paper port({1, 9}, ratio);
    // Inversion reveals both mistakes, as a pixel in two areas is inverted back and one in a gap
    // is never inverted.
    for (int32_t h = 0; h < 9; ++h) InvertRegion(port, LongRect{0, h, 1, h + 1});
    EXPECT_THAT(SketchOf(port), testing::Each(testing::Each('#'))) << ratio;
  }
}

// Only a small piece of each shape is visible: the line gives the diagonal, the frame's left edge
// column 2, and the painted oval's top row 2.
TEST(Drawing, ShapesMayBeFarLargerThanThePort) {
  Paper port({3, 3});
  DrawLine(port, {-200'000'000, -200'000'000}, {200'000'000, 200'000'000});
  FrameOvalByMidpoint(port, {-100'000, 2, 100'000, 200'002});
  PaintOval(port, {2, -100'000'000, 200'000'002, 100'000'000});
  EXPECT_EQ(SketchOf(port), (Sketch{"#.#", ".##", "###"}));
}

TEST(Port, GetsOriginClipAndColorsBackFromASaver) {
  Paper port({3, 4});
  SetPortOrigin(port, {50'000, 100'000});
  SetClipRegion(port,
                Region(LongRect::At({50'000, 100'001}, {2, 3})) - LongRect::At({50'001, 100'002}, {1, 1}));
  {
    // Its destructor runs at the end of the block. If the clip stayed empty, the paint below would
    // leave no mark.
    const TPortStateSaver saver(port);
    SetPortOrigin(port, {});
    SetForeColorRGB(port, kWhiteColor);
    IntersectClip(port, {});
  }
  PaintRectWithForeColor(port, kWideOpenRect);
  EXPECT_EQ(SketchOf(port), (Sketch{".###", ".#.#", "...."}));
}

TEST(IndexedPort, BitsAreSetWhereTheColorIsNearlyWhite) {
  IndexedOffscreenPort port({5, 10, 6, 22}, PixelDepth::kOneBit);
  EraseRectToBackColor(port, {5, 11, 6, 20});
  FillRectSolid(port, {5, 12, 6, 13}, ToRGB16Color(0xC4C4C4));
  FillRectSolid(port, {5, 21, 6, 22}, ToRGB16Color(0xC5C5C5));
  // The 12 pixels read 0101 1111 1101, first pixel in the highest bit. Column 12 with 0xC4 is
  // clear, column 21 with 0xC5 is set, and the row is filled up to four bytes.
  EXPECT_THAT(std::vector(port.Bytes().begin(), port.Bytes().end()), testing::ElementsAre(0x5F, 0xD0, 0, 0));
}

TEST(IndexedPort, DrawsLikeADirectOneAcrossItsBands) {
  const auto draw = [](GraphicsPort& port) {
    SetBackColorRGB(port, kWhiteColor);
    // White and blue have only components of 0 or 0xFF, and kXor keeps them so, turning blue into
    // yellow.
    SetForeColorRGB(port, ToRGB16Color(0x0000FF));
    FillOvalWithPattern(port, {-1, 4, 150, 40}, kDarkGrayPattern);
    SetPenMode(port, PenMode::kXor);
    DrawLine(port, {0, 2}, {149, 3});
    return SketchOf(port);
  };
  const LongRect bounds{-3, 1, 150, 42};
  OffscreenPort direct(bounds);
  IndexedOffscreenPort indexed(bounds, PixelDepth::kIndexed, NewColorCubeTable(6));
  EXPECT_EQ(draw(indexed), draw(direct));
}

}  // namespace
