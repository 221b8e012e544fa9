#include "graphics/text/text.h"

#include <gmock/gmock.h>

#include "graphics/drawing/drawing.h"
#include "graphics/testing/sketch.h"
#include "testing/printers.h"

namespace {

class Text : public testing::Test {
protected:
  // Of all that is not white, in logical pixels.
  static LongRect InkBounds(const GraphicsPort& port) {
    Region ink;
    int32_t v = 0;
    for (const std::string& row : SketchOf(port)) {
      const size_t first = row.find_first_not_of('.');
      if (first != row.npos)
        ink |= LongRect{v, int32_t(first), v + 1, int32_t(row.find_last_not_of('.')) + 1};
      ++v;
    }
    return port.Grid().ToLogical(ink.Bounds());
  }

  const platform::FontsWithoutDisplay toolkit_;
};

TEST_F(Text, StandsOnThePenAndMovesIt) {
  for (const double ratio : {1.0, 1.5, 2.0}) {
    const Paper paper({40, 80}, ratio);
    SetPortOrigin({1000, 2000});
    MovePenTo({1020, 2010});
    DrawTextRun("TEXT");
    const int width = MeasureTextWidth("TEXT");
    EXPECT_EQ(GetPenState().location, (LongPoint{1020, 2010 + width}));
    EXPECT_EQ(InkBounds(paper).bottom, 20);
    EXPECT_NEAR(InkBounds(paper).left, 10, 1);
    EXPECT_NEAR(InkBounds(paper).right, 10 + width, 1);
  }
}

TEST_F(Text, RunsDownwardUntilTheFontChanges) {
  const Paper paper({80, 40});
  MovePenTo({10, 10});
  SetTextAngle(TextAngle::kDownward);
  DrawTextRun("TEXT");
  EXPECT_EQ(GetPenState().location, (LongPoint{10 + MeasureTextWidth("TEXT"), 10}));
  EXPECT_NEAR(InkBounds(paper).bottom, GetPenState().location.v, 1);
  SetTextSize(14);
  EXPECT_EQ(paper.State().text.angle, TextAngle::kHorizontal);
}

TEST_F(Text, LooksTheSameInAPortThatIsPaintedInBands) {
  const auto draw = [](GraphicsPort& port) {
    const TPortSaver saver(port);
    FillRectSolid(port.PortRect(), kWhiteColor);
    SetPortTextStyle({.font = kSansSerifFont, .size = 100, .color = kBlackColor});
    MovePenTo({110, 20});
    DrawTextRun("Ag");
    return SketchOf(port);
  };
  OffscreenPort direct({3, 7, 150, 160});
  IndexedOffscreenPort gray(direct.PortRect(), PixelDepth::kIndexed);
  EXPECT_EQ(draw(gray), draw(direct));
}

TEST_F(Text, BoxesWrapJustifyAndClip) {
  const int lineHeight = GetFontMetricsInfo().LineSpacing();
  const int word = MeasureTextWidth("TEXT");
  const LongRect box{5, 10, 5 + 2 * lineHeight, 10 + word + 20};
  EXPECT_EQ(MeasureTextBox("TEXT TEXT\nTEXT", box.Width()), 3 * lineHeight);

  for (const auto& [justification, indent] :
       {std::pair(Justification::kLeft, 0), std::pair(Justification::kCenter, 10),
        std::pair(Justification::kRight, 20)}) {
    const Paper paper({100, 100});
    DrawTextInBox("TEXT TEXT\nTEXT", box, justification);
    EXPECT_NEAR(InkBounds(paper).left, box.left + indent, 1);
    EXPECT_EQ(InkBounds(paper).bottom, box.top + lineHeight + GetFontMetricsInfo().ascent);
    EXPECT_EQ(GetClipRegion(), Region(kWideOpenRect));
  }
}

TEST_F(Text, BoxesExpandTabs) {
  const Paper paper({30, 200});
  DrawTextInBox(" \tT", paper.PortRect());
  EXPECT_NEAR(InkBounds(paper).left, GetFontMetricsInfo().TabDistance(), 1);
}

TEST_F(Text, IsCutBetweenCharactersWithAnEllipsis) {
  const std::string whole = "Größenänderung";
  const std::pair<int, std::string> cases[] = {{MeasureTextWidth(whole), whole},
                                               {MeasureTextWidth("Größ…") + 1, "Größ…"},
                                               {MeasureTextWidth("Größ…"), "Grö…"},
                                               {0, "…"}};
  for (const auto& [width, expected] : cases) {
    std::string text = whole;
    EXPECT_EQ(TruncateTextToWidth(text, width), expected != whole);
    EXPECT_EQ(text, expected);
  }
}

TEST_F(Text, FacesAreFoundByNameAndNumber) {
  for (const std::string& face : EnumerateFontFaces()) EXPECT_EQ(GetFontName(FindFontNumber(face)), face);
  EXPECT_EQ(FindFontNumber("No Such Face"), kApplicationFont);
  EXPECT_EQ(GetFontName(32000), platform::kInterfaceFace);
}

}  // namespace
