/*
 * Checks outlines and typefaces by the pixels they cover and by their measures. Outlines of known
 * area come first and test the rasteriser; the typeface tests then use the same area sum, through
 * InkOf, to compare weights and to see that a glyph has ink. Points are given as v, h and
 * rectangles as top, left, bottom, right. Each typeface test makes its FontsWithoutDisplay before
 * its faces, so that it outlives them.
 */
#include "platform/typeface.h"

#include <gmock/gmock.h>

#include <numeric>

namespace platform {
namespace {

// Coverage runs from 0 to 255 a pixel, so the sum over 255 is an area in pixels: two half covered
// pixels count as one.
double CoveredArea(const Outline& outline, const LongRect& pixels, OutlineFill fill = OutlineFill::kWinding) {
  const std::vector<uint8_t> coverage = CoverageOf(outline, pixels, fill);
  return std::accumulate(coverage.begin(), coverage.end(), 0.0) / 255;
}

Outline SquareOutline(Outline::Point corner, double side) {
  Outline square;
  square.MoveTo(corner);
  for (const Outline::Point step : {Outline::Point{0, side}, {side, side}, {side, 0}, {0, 0}})
    square.LineTo(corner + step);
  return square;
}

Glyph GlyphOf(const Typeface& face, char32_t character) {
  return face.SetApart({&character, 1}).at(0);
}

// At 100 pixels to the em. The rectangle reaches 1.5 em above the baseline and half an em below
// it; ink beyond it is not counted.
double InkOf(const Typeface& face, char32_t character) {
  const auto enlarged = [](Outline::Point point) { return Outline::Point{point.v * 100, point.h * 100}; };
  return CoveredArea(GlyphOf(face, character).outline.Mapped(enlarged), {-150, -50, 50, 200});
}

TEST(Outline, CoversItsAreaWhereverItLies) {
  // The square spans 0.5 to 2.5 across, so the four pixels are half, fully, half and not covered.
  // Half of 255 may round either way.
  EXPECT_THAT(CoverageOf(SquareOutline({0, 0.5}, 2), {0, 0, 1, 4}),
              testing::ElementsAre(testing::AnyOf(127, 128), 255, testing::AnyOf(127, 128), 0));
  EXPECT_NEAR(CoveredArea(SquareOutline({-70000.25, 90000.5}, 10), {-70005, 89990, -69980, 90020}), 100, 0.5);
  // Its edges lie far outside the rectangle on all sides, yet all 2 * 40000 pixels must count as
  // inside.
  EXPECT_EQ(CoveredArea(SquareOutline({-1e6, -1e6}, 2e6), {0, 0, 2, 40000}), 80000);

  Outline slope;
  slope.MoveTo({-5000, -5000});
  slope.LineTo({5000, 5000});
  slope.LineTo({5000, -5000});
  // The long edge runs along v = h and cuts the 10 by 10 pixels into halves.
  EXPECT_NEAR(CoveredArea(slope, {0, 0, 10, 10}), 50, 0.2);

  Outline nested = SquareOutline({0, 0}, 10);
  nested.Append(SquareOutline({0, 0}, 4), {3, 3});
  EXPECT_EQ(CoveredArea(nested, {0, 0, 10, 10}), 100);
  // Both squares turn the same way, so the winding rule fills the inner one too, while even-odd
  // leaves it out: 100 - 16 = 84.
  EXPECT_EQ(CoveredArea(nested, {0, 0, 10, 10}, OutlineFill::kEvenOdd), 84);
  // The stroke reaches 1 to either side: 12 * 12 - 8 * 8 = 80, less 4 - pi for the four round
  // outer corners, is about 79.1. Sharp corners would give 80 and miss the tolerance.
  EXPECT_NEAR(CoveredArea(StrokeOf(SquareOutline({5, 5}, 10), 2), {0, 0, 20, 20}), 79.1, 0.5);
}

TEST(Typeface, MeasuresInEmsOfTheDesign) {
  const FontsWithoutDisplay fonts;
  const Typeface face({std::string(kInterfaceFace), "Regular"});
  EXPECT_NEAR(GlyphOf(face, 'A').advance * 2048, 1296, 0.5);
  const auto widthOf = [&](std::u32string_view line, Kerning kerning) {
    double width = 0;
    for (const Glyph& glyph : face.SetLine(line, kerning)) width += glyph.advance * 2048;
    return width;
  };
  EXPECT_NEAR(widthOf(U"AV", Kerning::kNone), 1296 + 1219, 0.5);
  EXPECT_NEAR(widthOf(U"AV", Kerning::kOfFont), 1296 + 1219 - 82, 0.5);
  // Negative, as v grows downward and the top of the letter is above the baseline.
  EXPECT_NEAR(GlyphOf(face, 'H').box.top * 2048, -1462, 0.5);
  EXPECT_TRUE(GlyphOf(face, ' ').outline.IsEmpty());
  EXPECT_GT(GlyphOf(face, ' ').advance, 0.2);
  EXPECT_GT(InkOf(Typeface({std::string(kInterfaceFace), "Bold"}), 'H'), 1.4 * InkOf(face, 'H'));
  // The style goes with the unknown family: Bold was asked for, but the ink is that of the regular
  // cut.
  EXPECT_EQ(InkOf(Typeface({"No Such Family", "Bold"}), 'H'), InkOf(face, 'H'));
}

TEST(Typeface, SetsALineAsItIsSeen) {
  const FontsWithoutDisplay fonts;
  const Typeface face({"DejaVu Sans", "Book"});
  const struct {
    const char* what;
    std::u32string_view line;
    std::vector<int> lengths;
    std::vector<std::u32string_view> looksLike;  // by themselves; empty if it takes another shape
    std::vector<bool> joins;
  } cases[] = {
      {"no ligature for looks", U"ffi", {1, 1, 1}, {U"f", U"f", U"i"}, {false, false, false}},
      {"a mark", U"q\u0301x", {2, 1}, {U"q\u0301", U"x"}, {false, false}},
      {"what steers others", U"a\uFE0Fb", {2, 1}, {U"a", U"b"}, {false, false}},
      {"right to left, with a number",
       U"אב 12",
       {1, 1, 1, 1, 1},
       {U"1", U"2", U" ", U"ב", U"א"},
       {false, false, false, false, false}},
      {"joined, two letters as one", U"سلام", {1, 2, 1}, {U"م", U"", U""}, {true, true, false}},
  };
  // The expected values stand in the order seen, from left to right. So the Hebrew case begins
  // with the digits, and its first letter comes last.
  for (const auto& [what, line, lengths, looksLike, joins] : cases) {
    SCOPED_TRACE(what);
    const std::vector<Glyph> glyphs = face.SetLine(line);
    // Must stop the test here, since the loop indexes the expected lists by the number of glyphs.
    ASSERT_EQ(glyphs.size(), lengths.size());
    for (size_t index = 0; index < glyphs.size(); ++index) {
      EXPECT_EQ(glyphs[index].length, lengths[index]) << index;
      EXPECT_EQ(glyphs[index].joinsNext, joins[index]) << index;
      const std::u32string_view alone = looksLike[index];
      if (alone.empty()) continue;
      EXPECT_NEAR(glyphs[index].advance, face.SetApart(alone).at(0).advance, 1e-4) << index;
      EXPECT_EQ(glyphs[index].box, face.SetApart(alone).at(0).box) << index;
    }
  }
  // The loop passes over shapes that differ from the lone letter. The word's first letter, at the
  // right end, must really have changed by being joined.
  EXPECT_NE(face.SetLine(U"سلام").back().box, face.SetApart(U"س").at(0).box);
}

TEST(Typeface, TakesOutlinesFromAnyFontAndTellsWhatHasNone) {
  const FontsWithoutDisplay fonts;
  // Of the first, the desktop's emoji font has only a picture.
  const Typeface face({std::string(kInterfaceFace), "Regular"});
  // The space has no ink but is not missing, nor is the letter with its mark. The doubled last
  // character is reported once.
  EXPECT_EQ(face.MissingLetters(U"😀 q\u0301 \U000EFFFF\uFFFF\uFFFF"), U"\U000EFFFF\uFFFF");
  EXPECT_GT(InkOf(face, U'😀'), 100);
}

TEST(Typeface, EveryInstalledOneShowsEveryCharacter) {
  const FontsWithoutDisplay fonts;
  const std::vector<TypefaceName> names = InstalledTypefaces();
  ASSERT_THAT(names, testing::Contains(TypefaceName{std::string(kInterfaceFace), "Bold Italic"}));
  // Takes at most 20 typefaces, spread over the list: of 50 names, every third.
  for (size_t index = 0; index < names.size(); index += names.size() / 20 + 1) {
    EXPECT_GT(InkOf(Typeface(names[index]), U'Ж'), 100) << names[index].family;
  }
  EXPECT_GT(InkOf(Typeface({std::string(kInterfaceFace), "Regular"}), U'\U0001F9A9'), 100);
}

}  // namespace
}  // namespace platform
