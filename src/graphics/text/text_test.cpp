/*
 * Checks text by the ink it leaves. Ports are sketched as characters and the bounds of all that is
 * not white are compared with measured widths and font metrics, so no test depends on the exact
 * shape of a letter. Where smoothing or the space beside a letter may matter, a pixel of tolerance
 * is left.
 */
#include "graphics/text/text.h"

#include <gmock/gmock.h>

#include "graphics/drawing/drawing.h"
#include "graphics/drawing/transfer.h"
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
      // Smoothed edges are '+' in the sketch and so count as ink. A row without ink gives npos and
      // adds nothing.
      const size_t first = row.find_first_not_of('.');
      if (first != row.npos)
        ink |= LongRect{v, int32_t(first), v + 1, int32_t(row.find_last_not_of('.')) + 1};
      // Blank rows count too, or the ink below them would move up.
      ++v;
    }
    return port.Grid().ToLogical(ink.Bounds());
  }

  const platform::FontsWithoutDisplay toolkit_;
};

TEST_F(Text, StandsOnThePenAndMovesIt) {
  // At 1.5 a logical pixel does not fall on whole device pixels.
  for (const double ratio : {1.0, 1.5, 2.0}) {
    Paper port({40, 80}, ratio);
    SetPortOrigin(port, {1000, 2000});
    MovePenTo(port, {1020, 2010});
    DrawTextRun(port, "TEXT");
    const int width = MeasureTextWidth(port, "TEXT");
    EXPECT_EQ(GetPenState(port).location, (LongPoint{1020, 2010 + width}));
    // The pen is at 1020 and the origin at 1000. These capitals have nothing below the baseline,
    // so the ink ends exactly there.
    EXPECT_EQ(InkBounds(port).bottom, 20);
    EXPECT_NEAR(InkBounds(port).left, 10, 1);
    EXPECT_NEAR(InkBounds(port).right, 10 + width, 1);
  }
}

TEST_F(Text, LooksTheSameInAPortThatIsPaintedInBands) {
  const auto draw = [](GraphicsPort& port) {
    FillRectSolid(port, port.PortRect(), kWhiteColor);
    SetPortTextStyle(port, {.font = kSansSerifFont, .size = 100, .color = kBlackColor});
    MovePenTo(port, {110, 20});
    DrawTextRun(port, "Ag");
    return SketchOf(port);
  };
  // Bounds that do not start at zero bring the origin into play as well as the band offsets.
  OffscreenPort direct({3, 7, 150, 160});
  IndexedOffscreenPort gray(direct.PortRect(), PixelDepth::kIndexed);
  // A wrong offset would shift the letters in some bands, and the sketches would differ.
  EXPECT_EQ(draw(gray), draw(direct));
}

TEST_F(Text, HasAsMuchInkInABitmapAsInGrey) {
  const auto ink = [](PixelDepth depth, int size) {
    IndexedOffscreenPort port({0, 0, 40, 400}, depth);
    FillRectSolid(port, port.PortRect(), kWhiteColor);
    SetPortTextStyle(port, {.font = kSansSerifFont, .size = size, .color = kBlackColor});
    DrawTextInBox(port, "Greetings from the seaside", port.PortRect());
    // Copied into a port of full colour, so that both depths are summed in the same way.
    OffscreenPort copy(port.PortRect());
    SetBackColorRGB(copy, kWhiteColor);
    CopyPixelsBetweenMaps(copy, port.GetPortPixMap(), port.PortRect(), copy.PortRect());
    double sum = 0;
    // Black adds 255, white nothing and a grey its share, so the sum measures how heavy the
    // letters look.
    for (const platform::Pixel pixel : copy.Content().Pixels()) sum += 255 - ComputeLuminance(pixel);
    return sum;
  };
  for (const int size : {16, 24}) {
    // If every touched pixel turned black in the bitmap, the edges would weigh more there and the
    // ratio would rise above 1.
    EXPECT_NEAR(ink(PixelDepth::kOneBit, size) / ink(PixelDepth::kIndexed, size), 1, 0.12) << size;
  }
}

TEST_F(Text, BoxesWrapJustifyAndClip) {
  // One pixel is enough, because measuring depends on the text state and not on the port's size.
  const Paper ruler({1, 1});
  const int lineHeight = GetFontMetricsInfo(ruler).LineSpacing();
  const int word = MeasureTextWidth(ruler, "TEXT");
  // Two lines high and 20 wider than a word: the second word must wrap, the third line falls below
  // the box, and the free 20 give the indents 0, 10 and 20.
  const LongRect box{5, 10, 5 + 2 * lineHeight, 10 + word + 20};
  EXPECT_EQ(MeasureTextBox(ruler, "TEXT TEXT\nTEXT", box.Width()), 3 * lineHeight);

  for (const auto& [justification, indent] :
       {std::pair(Justification::kLeft, 0), std::pair(Justification::kCenter, 10),
        std::pair(Justification::kRight, 20)}) {
    Paper port({100, 100});
    DrawTextInBox(port, "TEXT TEXT\nTEXT", box, justification);
    EXPECT_NEAR(InkBounds(port).left, box.left + indent, 1);
    // The ink ends on the second line's baseline, which shows that the third was left out.
    EXPECT_EQ(InkBounds(port).bottom, box.top + lineHeight + GetFontMetricsInfo(port).ascent);
    // The box's narrower clip must not outlast the call.
    EXPECT_EQ(GetClipRegion(port), Region(kWideOpenRect));
  }
}

TEST_F(Text, BoxesExpandTabs) {
  Paper port({30, 200});
  // The space is narrower than a tab distance, so the letter starts at the first stop.
  DrawTextInBox(port, " \tT", port.PortRect());
  EXPECT_NEAR(InkBounds(port).left, GetFontMetricsInfo(port).TabDistance(), 1);
}

TEST_F(Text, IsCutBetweenCharactersWithAnEllipsis) {
  const Paper port({1, 1});
  const std::string whole = "Größenänderung";
  // Text that just fits stays whole. A cut text must be narrower than the width: one pixel to
  // spare keeps four letters, none keeps three. At width 0 the ellipsis remains.
  const std::pair<int, std::string> cases[] = {{MeasureTextWidth(port, whole), whole},
                                               {MeasureTextWidth(port, "Größ…") + 1, "Größ…"},
                                               {MeasureTextWidth(port, "Größ…"), "Grö…"},
                                               {0, "…"}};
  for (const auto& [width, expected] : cases) {
    std::string text = whole;
    EXPECT_EQ(TruncateTextToWidth(port, text, width), expected != whole);
    EXPECT_EQ(text, expected);
  }
}

TEST_F(Text, FacesAreFoundByNameAndNumber) {
  for (const std::string& face : EnumerateFontFaces()) EXPECT_EQ(GetFontName(FindFontNumber(face)), face);
  EXPECT_EQ(FindFontNumber("No Such Face"), kApplicationFont);
  // Its index would be 27000, beyond the list, so the interface's face stands in.
  EXPECT_EQ(GetFontName(32000), platform::kInterfaceFace);
}

}  // namespace
