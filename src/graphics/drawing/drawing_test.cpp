#include "graphics/drawing/drawing.h"

#include <gmock/gmock.h>

#include <cstdlib>
#include <functional>
#include <memory>

#include "graphics/drawing/shapes.h"
#include "graphics/testing/sketch.h"
#include "testing/printers.h"

namespace {

constexpr double kRatios[] = {1, 1.25, 1.5, 1.75, 2};

void DrawLine(LongPoint from, LongPoint to, LongPoint nib = {1, 1}) {
  SetPenSize(nib);
  MovePenTo(from);
  DrawLineTo(to);
}

struct Figure {
  const char* name;
  std::function<void()> draw;
  Sketch sketch;
};

const std::vector<Figure>& Figures() {
  static const std::vector<Figure> figures = {
      {"dot",
       [] {
         DrawLine({1, 1}, {1, 1}, {1, 2});
       },
       {"....", ".##.", "...."}},
      {"thick line to the left",
       [] {
         DrawLine({1, 4}, {1, 1}, {2, 2});
       },
       {".......", ".#####.", ".#####."}},
      {"flat line",
       [] {
         DrawLine({2, 0}, {0, 6});
       },
       {".....##", "..###..", "##....."}},
      {"steep wide line",
       [] {
         DrawLine({0, 0}, {3, 1}, {1, 2});
       },
       {"##..", "##..", ".##.", ".##."}},
      {"frame",
       [] {
         SetPenSize({1, 2});
         FrameRectWithPen({0, 0, 4, 6});
       },
       {"######.", "##..##.", "##..##.", "######."}},
      {"frame that is all rim",
       [] {
         SetPenSize({3, 3});
         FrameRectWithPen({0, 1, 2, 3});
       },
       {".##.", ".##.", "...."}},
      {"frame of a region",
       [] {
         FrameRegion(Region({0, 0, 3, 7}) | LongRect{0, 0, 5, 4});
       },
       {"#######", "#.....#", "#..####", "#..#...", "####..."}},
      {"oval",
       [] {
         PaintOval({0, 0, 5, 8});
       },
       {"..####..", "########", "########", "########", "..####.."}},
      {"oval frame",
       [] {
         FrameOvalByMidpoint({0, 0, 5, 8});
       },
       {"..####..", ".#....#.", "#......#", ".#....#.", "..####.."}},
      {"flat oval frame",
       [] {
         FrameOvalByMidpoint({0, 0, 1, 6});
       },
       {"######.", "......."}},
      {"polygon that winds twice",
       [] {
         const LongPoint corners[] = {{0, 0}, {0, 3}, {3, 3}, {3, 1}, {1, 1}, {1, 5}, {2, 5}, {2, 0}};
         PaintRegion(PolygonRegion(corners));
       },
       {"###..", "#####", ".##.."}},
  };
  return figures;
}

TEST(Drawing, FiguresCoverTheirPixelsExactlyOnce) {
  for (const Figure& figure : Figures()) {
    for (const PenMode mode : {PenMode::kCopy, PenMode::kXor}) {
      const Paper paper({int32_t(figure.sketch.size()), int32_t(figure.sketch[0].size())});
      SetPenMode(mode);
      figure.draw();
      EXPECT_EQ(SketchOf(paper), figure.sketch) << figure.name;
    }
  }
}

TEST(Drawing, XorTwiceRestoresAtEveryRatio) {
  for (const double ratio : kRatios) {
    const Paper paper({8, 8}, ratio);
    for (int32_t h = 0; h < 8; ++h) FillRectSolid({0, h, 8, h + 1}, ToRGB16Color(0x1F2307 * uint32_t(h)));
    const platform::Image before = paper.Content();
    for (const Figure& figure : Figures()) {
      SetPenState({.mode = PenMode::kXor, .pattern = kGrayPattern});
      figure.draw();
      EXPECT_NE(paper.Content(), before) << figure.name << " at " << ratio;
      figure.draw();
      EXPECT_EQ(paper.Content(), before) << figure.name << " at " << ratio;
    }
  }
}

TEST(Drawing, XorShowsOnEveryGray) {
  const Paper paper({1, 1});
  SetPenMode(PenMode::kXor);
  for (int level = 0; level < 256; ++level) {
    FillRectSolid(paper.PortRect(), ToRGB16Color(uint32_t(level) * 0x010101));
    PaintRegion(paper.PortRect());
    EXPECT_GE(std::abs(ComputeLuminance(paper.Content().At({})) - level), 64) << level;
    PaintRegion(paper.PortRect());
    EXPECT_EQ(ComputeLuminance(paper.Content().At({})), level);
  }
}

TEST(Drawing, PenModesUseThePatternsTwoHalves) {
  const std::pair<PenMode, std::string> cases[] = {
      {PenMode::kCopy, "grgr"}, {PenMode::kOr, "#r#r"}, {PenMode::kXor, ".#.#"}, {PenMode::kBic, "#g#g"}};
  for (const auto& [mode, row] : cases) {
    OffscreenPort port({0, 0, 1, 4});
    const TPortSaver saver(port);
    SetForeColorRGB(ToRGB16Color(0xFF0000));
    SetBackColorRGB(ToRGB16Color(0x00FF00));
    SetPenState({.mode = mode, .pattern = kGrayPattern});
    PaintRegion(port.PortRect());
    EXPECT_EQ(SketchOf(port), Sketch{row});
  }
}

TEST(Drawing, PatternsCountLogicalPixelsAndIgnoreTheOrigin) {
  const Paper paper({2, 3}, 2);
  SetPortOrigin({0, -7});
  FillRectWithPattern(kWideOpenRect, kGrayPattern);
  EXPECT_EQ(SketchOf(paper), (Sketch{"..##..", "..##..", "##..##", "##..##"}));
}

TEST(Drawing, NeighboursNeitherOverlapNorLeaveAGap) {
  for (const double ratio : kRatios) {
    const Paper paper({1, 9}, ratio);
    for (int32_t h = 0; h < 9; ++h) InvertRegion(LongRect{0, h, 1, h + 1});
    EXPECT_THAT(SketchOf(paper), testing::Each(testing::Each('#'))) << ratio;
  }
}

TEST(Drawing, ShapesMayBeFarLargerThanThePort) {
  const Paper paper({3, 3});
  DrawLine({-200'000'000, -200'000'000}, {200'000'000, 200'000'000});
  FrameOvalByMidpoint({-100'000, 2, 100'000, 200'002});
  PaintOval({2, -100'000'000, 200'000'002, 100'000'000});
  EXPECT_EQ(SketchOf(paper), (Sketch{"#.#", ".##", "###"}));
}

TEST(Port, KeepsOriginAndClipWhileAnotherIsCurrent) {
  const Paper paper({3, 4});
  SetPortOrigin({50'000, 100'000});
  SetClipRegion(Region(LongRect::At({50'000, 100'001}, {2, 3})) - LongRect::At({50'001, 100'002}, {1, 1}));
  {
    const Paper other({1, 1});
    SetClipRegion({});
  }
  {
    const TPortStateSaver saver;
    SetPortOrigin({});
    SetForeColorRGB(kWhiteColor);
    IntersectClip({});
  }
  PaintRectWithForeColor(kWideOpenRect);
  EXPECT_EQ(SketchOf(paper), (Sketch{".###", ".#.#", "...."}));
}

TEST(Port, TheDefaultPortStandsInForADestroyedOne) {
  const GraphicsPort* defaultPort = &GetCurrentPort();
  auto port = std::make_unique<OffscreenPort>(LongRect{0, 0, 1, 1});
  SetCurrentPort(port.get());
  {
    const TPortSaver portSaver;
    const TPortStateSaver stateSaver;
    port.reset();
    EXPECT_EQ(&GetCurrentPort(), defaultPort);
  }
  EXPECT_EQ(&GetCurrentPort(), defaultPort);
}

TEST(IndexedPort, BitsAreSetWhereTheColorIsNearlyWhite) {
  IndexedOffscreenPort port({5, 10, 6, 22}, PixelDepth::kOneBit);
  const TPortSaver saver(port);
  EraseRectToBackColor({5, 11, 6, 20});
  FillRectSolid({5, 12, 6, 13}, ToRGB16Color(0xC4C4C4));
  FillRectSolid({5, 21, 6, 22}, ToRGB16Color(0xC5C5C5));
  EXPECT_THAT(std::vector(port.Bytes().begin(), port.Bytes().end()), testing::ElementsAre(0x5F, 0xD0, 0, 0));
}

TEST(IndexedPort, DrawsLikeADirectOneAcrossItsBands) {
  const auto draw = [](GraphicsPort& port) {
    const TPortSaver saver(port);
    SetBackColorRGB(kWhiteColor);
    SetForeColorRGB(ToRGB16Color(0x0000FF));
    FillOvalWithPattern({-1, 4, 150, 40}, kDarkGrayPattern);
    SetPenMode(PenMode::kXor);
    DrawLine({0, 2}, {149, 3});
    return SketchOf(port);
  };
  const LongRect bounds{-3, 1, 150, 42};
  OffscreenPort direct(bounds);
  IndexedOffscreenPort indexed(bounds, PixelDepth::kIndexed, NewColorCubeTable(6));
  EXPECT_EQ(draw(indexed), draw(direct));
}

}  // namespace
