#include "platform/typeface.h"

#include <gmock/gmock.h>

#include <numeric>

namespace platform {
namespace {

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

double InkOf(const Typeface& face, char32_t character) {
  const auto enlarged = [](Outline::Point point) { return Outline::Point{point.v * 100, point.h * 100}; };
  return CoveredArea(face.GlyphOf(character).outline.Mapped(enlarged), {-150, -50, 50, 200});
}

TEST(Outline, CoversItsAreaWhereverItLies) {
  EXPECT_THAT(CoverageOf(SquareOutline({0, 0.5}, 2), {0, 0, 1, 4}),
              testing::ElementsAre(testing::AnyOf(127, 128), 255, testing::AnyOf(127, 128), 0));
  EXPECT_NEAR(CoveredArea(SquareOutline({-70000.25, 90000.5}, 10), {-70005, 89990, -69980, 90020}), 100, 0.5);
  EXPECT_EQ(CoveredArea(SquareOutline({-1e6, -1e6}, 2e6), {0, 0, 2, 40000}), 80000);

  Outline slope;
  slope.MoveTo({-5000, -5000});
  slope.LineTo({5000, 5000});
  slope.LineTo({5000, -5000});
  EXPECT_NEAR(CoveredArea(slope, {0, 0, 10, 10}), 50, 0.2);

  Outline nested = SquareOutline({0, 0}, 10);
  nested.Append(SquareOutline({0, 0}, 4), {3, 3});
  EXPECT_EQ(CoveredArea(nested, {0, 0, 10, 10}), 100);
  EXPECT_EQ(CoveredArea(nested, {0, 0, 10, 10}, OutlineFill::kEvenOdd), 84);
  EXPECT_NEAR(CoveredArea(StrokeOf(SquareOutline({5, 5}, 10), 2), {0, 0, 20, 20}), 79.1, 0.5);
}

TEST(Typeface, MeasuresInEmsOfTheDesign) {
  const FontsWithoutDisplay fonts;
  const Typeface face({std::string(kInterfaceFace), "Regular"});
  EXPECT_NEAR(face.GlyphOf('A').advance * 2048, 1296, 0.5);
  EXPECT_NEAR(face.Kerning('A', 'V') * 2048, -82, 0.5);
  EXPECT_NEAR(face.GlyphOf('H').box.top * 2048, -1462, 0.5);
  EXPECT_TRUE(face.GlyphOf(' ').outline.IsEmpty());
  EXPECT_GT(face.GlyphOf(' ').advance, 0.2);
  EXPECT_GT(InkOf(Typeface({std::string(kInterfaceFace), "Bold"}), 'H'), 1.4 * InkOf(face, 'H'));
  EXPECT_EQ(InkOf(Typeface({"No Such Family", "Bold"}), 'H'), InkOf(face, 'H'));
}

TEST(Typeface, EveryInstalledOneShowsEveryCharacter) {
  const FontsWithoutDisplay fonts;
  const std::vector<TypefaceName> names = InstalledTypefaces();
  ASSERT_THAT(names, testing::Contains(TypefaceName{std::string(kInterfaceFace), "Bold Italic"}));
  for (size_t index = 0; index < names.size(); index += names.size() / 20 + 1) {
    EXPECT_GT(InkOf(Typeface(names[index]), U'Ж'), 100) << names[index].family;
  }
  EXPECT_GT(InkOf(Typeface({std::string(kInterfaceFace), "Regular"}), U'\U0001F9A9'), 100);
}

}  // namespace
}  // namespace platform
