/*
 * Checks the colour conversions, palettes and ditherers on small inputs whose answers can be
 * worked out by hand or by a simple rule. Colors hands out planes that point into its own pixels,
 * so a call that gets both Source() and Planes() of one object works in place. ExactPalette and
 * the two diffusions keep state between calls, and their tests depend on the order in which one
 * object is fed.
 */
#include "pixels/rows/convert_rows.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <numeric>

#include "pixels/rows/byte_rows.h"
#include "pixels/rows/dither_rows.h"
#include "pixels/rows/palette_rows.h"
#include "pixels/testing/test_block.h"

namespace rows {
namespace {

using testing::ElementsAre;
using Color = std::array<uint8_t, 3>;

// One row of pixels.
struct Colors {
  LongPoint Size() const { return {1, static_cast<int>(pixels.size())}; }
  // The colours are interleaved, so samples lie 3 bytes apart, and a single row needs no row step.
  // The pixels must not be empty, and the plane dangles once the vector reallocates.
  Plane PlaneOf(int color) { return {&pixels[0][color], 0, sizeof(Color)}; }
  ColorPlanes Planes() { return {PlaneOf(0), PlaneOf(1), PlaneOf(2)}; }
  ConstColorPlanes Source() { return {PlaneOf(0), PlaneOf(1), PlaneOf(2)}; }

  std::vector<Color> pixels;
};

Colors NoiseColors(int count) {
  Colors colors;
  for (int i = 0; i < count; ++i)
    colors.pixels.push_back({Noise(1)({0, i}), Noise(2)({0, i}), Noise(3)({0, i})});
  return colors;
}

Color Entry(const ColorTables& palette, int index) {
  return {palette[0][index], palette[1][index], palette[2][index]};
}

double Mean(const TestBlock& block) {
  return static_cast<double>(SumRows(block.Samples(), block.Size())) / (block.Size().v * block.Size().h);
}

TEST(ConvertRows, HuesBecomeColors) {
  // Saturation 0 makes the hue 0x33 irrelevant, and the brightness 0x77 comes out as gray.
  uint32_t brightness[] = {0x00'33'00'77, 0x00'00'FF'FF, 0x00'55'FF'FF, 0x00'40'80'C8};
  HSBToXRGB({brightness}, {1, 4});
  EXPECT_THAT(brightness, ElementsAre(0xFF777777, 0xFFFF0700, 0xFF00FF00, 0xFF95C864));
  uint32_t lightness[] = {0x00'33'00'77, 0x00'55'FF'80, 0x00'55'FF'FF};
  HSLToXRGB({lightness}, {1, 3});
  EXPECT_THAT(lightness, ElementsAre(0xFF777777, 0xFF01FF01, 0xFFFFFFFF));
}

TEST(ConvertRows, IdealInksGiveBackTheirValuesTimesBlack) {
  CMYKDisplayTable table;
  std::iota(table.black.begin(), table.black.end(), 0);
  for (int i = 0; i < 4096; ++i) {
    const int cell[] = {i >> 8, i >> 4 & 15, i & 15};
    // Cube 0 follows cyan alone, cube 1 magenta and cube 2 yellow, with 17 * 15 = 255 at the top,
    // so interpolation has to return the ink's own value.
    for (int cube = 0; cube < 3; ++cube) table.cubes[cube][cell[0]][cell[1]][cell[2]] = 17 * cell[cube];
  }
  std::vector<uint32_t> pixels;
  std::vector<uint32_t> wanted;
  for (int i = 0; const Color& ink : NoiseColors(5000).pixels) {
    const uint8_t black = i++;
    pixels.push_back(PackPixel(ink[0], ink[1], ink[2], black));
    wanted.push_back(
        OpaquePixel(PlainProduct(ink[0], black), PlainProduct(ink[1], black), PlainProduct(ink[2], black)));
  }
  CMYKToXRGB({pixels.data()}, {1, 5000}, table);
  EXPECT_EQ(pixels, wanted);
}

TEST(ConvertRows, ColorsGoThroughTables) {
  ColorTables tables;
  std::array<uint16_t, 256> forward;
  for (int i = 0; i < 256; ++i) {
    for (int color = 0; color < 3; ++color) tables[color][i] = i + color;
    forward[i] = i / 2;
  }
  uint32_t pixel = 0x10203040;
  MapXRGBThroughTables({&pixel}, {1, 1}, tables);
  MapPixelBytes({&pixel}, {1, 1}, tables[1]);
  EXPECT_EQ(pixel, 0x11213243u);

  Colors colors{{{200, 100, 31}}};
  uint8_t gray = 0;
  PlanesToGray(colors.Source(), {&gray}, {1, 1});
  EXPECT_EQ(gray, 60 + 59 + 4);
  // The light is 100, 50 and 15, weighted by a half and two quarters: 50 + 12.5 + 3.75 is cut to
  // 66. The inverse table then adds 1 and the output table 2.
  MixPlanesToGray(colors.Source(), {&gray}, {1, 1}, {{8192, 4096, 4096}, {forward, tables[1]}, tables[2]});
  EXPECT_EQ(gray, 66 + 1 + 2);
  // The lightness is midway between the largest and the smallest colour, (200 + 31) / 2 = 115, and
  // the tables add 0, 1 and 2.
  ColorizeByLightness(colors.Source(), colors.Planes(), {1, 1}, tables);
  EXPECT_THAT(colors.pixels[0], ElementsAre(115, 116, 117));
}

TEST(ConvertRows, TheSharesOfASeparationMakeAWhole) {
  InkTables ink;
  for (MapTable* table : {&ink.gray, &ink.white, &ink.black}) table->fill(255);
  ink.primaries = ink.secondaries = {ink.gray, ink.gray, ink.gray};
  std::vector<InkTables> inks(3, ink);
  inks[1].primaries[0].fill(0);
  inks[2].secondaries[2].fill(0);

  Colors colors = NoiseColors(5000);
  colors.pixels[0] = {255, 100, 0};
  Colors result = colors;
  RGBToCMYK(colors.Source(), result.Planes(), colors.Size(), inks);
  // {255, 100, 0} is 255 - 100 = 155 of red and 100 - 0 = 100 of yellow. The second ink lacks the
  // red share and keeps 100; the third lacks the yellow one and keeps 155.
  EXPECT_THAT(result.pixels[0], ElementsAre(255, 100, 155));
  for (const Color& pixel : result.pixels) ASSERT_EQ(pixel[0], 255);
}

TEST(ConvertRows, HueAndSaturation) {
  const auto tables = [](int turn, int saturation, int lightness) {
    HueSaturationTables made;
    std::iota(made.input.begin(), made.input.end(), 0);
    for (int hue = 0; hue < kHueSteps; ++hue) made.hue[hue] = (hue + turn) % kHueSteps;
    made.saturation.fill(saturation);
    made.lightness.fill(lightness);
    return made;
  };
  Colors colors = NoiseColors(20000);
  std::vector<Color> turned = colors.pixels;
  // A third of a turn moves red to green, green to blue and blue to red.
  for (Color& color : turned) color = {color[2], color[0], color[1]};
  HueSaturationPlanes(colors.Planes(), {}, colors.Size(), tables(kHueSteps / 3, 256, 0));
  EXPECT_EQ(colors.pixels, turned);

  const TestBlock mask({255, 128});
  colors.pixels.assign(2, {200, 100, 0});
  HueSaturationPlanes(colors.Planes(), mask.Samples(), colors.Size(), tables(0, 0, 0));
  // Without saturation the colours meet at 100, midway between 200 and 0. Through the mask of 128
  // they go about half the way there.
  EXPECT_THAT(colors.pixels, ElementsAre(Color{100, 100, 100}, Color{150, 100, 50}));
  colors.pixels = {{200, 100, 0}};
  // 4096 is half of 8192, so half of the chroma of 200 becomes light: the largest stays at 200 and
  // the smallest rises to 100.
  HueSaturationPlanes(colors.Planes(), {}, colors.Size(), tables(0, 256, 4096));
  EXPECT_THAT(colors.pixels, ElementsAre(Color{200, 150, 100}));
}

TEST(ConvertRows, TheGamutWarningFadesBetweenCorners) {
  GamutCube gamut{};
  for (int bit = 0; bit < 33 * 33 * 33; ++bit) {
    // The bit number is 1089 * red + 33 * green + blue, in grid steps. Printable here means red
    // from corner 2, a value of 16, and blue below the last corner.
    if (bit / 1089 >= 2 && bit % 33 < 32) gamut[bit / 8] |= 0x80 >> bit % 8;
  }
  Colors colors{{{8, 0, 0}, {10, 255, 3}, {255, 255, 248}, {255, 0, 251}, {255, 255, 255}}};
  TestBlock mask(colors.Size(), Everywhere(1));
  GamutWarningMask(colors.Source(), mask.Samples(), colors.Size(), gamut);
  // Red 10 is a quarter of the way from corner 1 to corner 2, which leaves 3/4 of 255 = 191. The
  // last step covers just 248 to 255, so blue 251 gives 3/7 of 255 = 109.
  EXPECT_THAT(mask.FirstRow(), ElementsAre(255, 191, 0, 109, 255));
}

TEST(PaletteRows, AnExactPaletteHoldsUpTo256Colors) {
  Colors colors;
  for (int i = 1; i <= 254; ++i) colors.pixels.push_back({uint8_t(i * 7), uint8_t(i), 3});
  ExactPalette exact;
  EXPECT_EQ(exact.CollectExactColors(Colors{{{255, 255, 255}, {}}}.Source(), {1, 2}), 2);
  EXPECT_EQ(exact.CollectExactColors(colors.Source(), colors.Size()), 256);

  const ColorTables palette = exact.WriteExactPalette();
  EXPECT_THAT(Entry(palette, 0), testing::Each(255));
  TestBlock indexes(colors.Size(), Everywhere(0));
  exact.MapToExactPalette(colors.Source(), indexes.Samples(), colors.Size());
  for (int i = 0; const uint8_t index : indexes.FirstRow())
    EXPECT_EQ(Entry(palette, index), colors.pixels[i++]);

  // A 257th colour does not fit, and after that even colours already collected are answered with
  // failure.
  EXPECT_EQ(exact.CollectExactColors(Colors{{{1, 1, 1}}}.Source(), {1, 1}), std::nullopt);
  EXPECT_EQ(exact.CollectExactColors(colors.Source(), colors.Size()), std::nullopt);
}

TEST(PaletteRows, MedianCutFindsTheColorsInTheOrderOfTheirHues) {
  Colors colors{
      {{0, 0, 255}, {255, 255, 255}, {132, 0, 0}, {0, 255, 0}, {0, 255, 0}, {0, 0, 0}, {255, 0, 255}}};
  // A mask of 128 lets a pixel count and 127 does not, so magenta must stay out of the palette.
  const TestBlock mask({255, 255, 128, 255, 255, 255, 127});
  ColorHistogram counts{};
  AccumulateColorHistogram(colors.Source(), mask.Samples(), colors.Size(), 3, counts);
  const ColorTables palette = BuildAdaptivePalette(counts, 16);
  EXPECT_THAT(
      (std::vector{Entry(palette, 0), Entry(palette, 1), Entry(palette, 2), Entry(palette, 3),
                   Entry(palette, 4)}),
      ElementsAre(Color{255, 255, 255}, Color{132, 0, 0}, Color{0, 255, 0}, Color{0, 0, 255}, Color{}));
  EXPECT_EQ(Entry(BuildAdaptivePalette(counts, 3), 2), Color{});
}

TEST(PaletteRows, TheInverseTableNamesTheNearestEntry) {
  const Colors colors = NoiseColors(256);
  ColorTables palette;
  for (int i = 0; i < 3 * 256; ++i) palette[i % 3][i / 3] = colors.pixels[i / 3][i % 3];
  // Entries 100 and 200 are now equally near to everything, and the table must settle on the lower
  // index.
  for (MapTable& table : palette) table[200] = table[100];
  const InverseColorTable inverse = BuildInverseColorTable(palette);

  EXPECT_EQ(std::ranges::count(inverse, 200), 0);
  for (int cell = 0; cell < kColorCells; cell += 7) {
    const auto distance = [&](int index) {
      return std::abs((cell >> 10) - palette[0][index] / 8) +
             std::abs((cell >> 5 & 31) - palette[1][index] / 8) +
             std::abs((cell & 31) - palette[2][index] / 8);
    };
    for (int other = 0; other < 256; ++other) ASSERT_LE(distance(inverse[cell]), distance(other));
  }
}

TEST(DitherRows, PatternsKeepTheGrayAndPureTones) {
  for (const auto& [gray, white] : {std::pair{0, 0}, {255, 64}, {252, 63}, {128, 32}}) {
    const TestBlock source({8, 8}, Everywhere(gray));
    uint8_t bits[8] = {};
    GrayToBitmapPattern(source.Samples(), {bits, 1}, {8, 8}, {-1, 6});
    if (gray == 252) {
      // A set bit is black: 63 white pixels of 64 leave a single one, here in row 1, column 2.
      EXPECT_EQ(bits[1], 0b0010'0000);
    }
    uint8_t mean = 0;
    BitmapToGray({bits, 1}, {&mean}, {1, 1}, 8);
    EXPECT_EQ(mean, (255 * white + 32) / 64);
  }

  Colors colors{{{0, 0, 0}, {255, 255, 255}, {51, 44, 43}}};
  TestBlock indexes(colors.Size(), Everywhere(0));
  PlanesToDisplayIndex(colors.Source(), indexes.Samples(), colors.Size(), {});
  EXPECT_THAT(indexes.FirstRow(), ElementsAre(10, 225, 10 + 36 + 6));
}

TEST(DitherRows, DiffusionKeepsTheMeanHoweverTheBandsAreCut) {
  constexpr LongPoint kSize{64, 64};
  const TestBlock gray(kSize, Everywhere(100));
  ColorTables blackAndWhite{};
  // Index 255 is white and the other entries are black, so the mean of the indexes can be compared
  // with the gray itself.
  for (MapTable& table : blackAndWhite) table[255] = 255;

  const auto diffused = [&](int bandRows) {
    // Both objects outlive the loop because they carry the diffusion from one band to the next.
    // Made anew for each band, they would lose it at the cuts.
    BitmapDiffusion toBits(kSize.h, StandardNoise());
    PaletteDiffusion toPalette(kSize.h, blackAndWhite);
    std::vector<uint8_t> bits(kSize.v * kSize.h / 8);
    std::pair results{gray, gray};
    // The band height is passed on unclipped, so it must divide the 64 rows.
    for (int top = 0; top < kSize.v; top += bandRows) {
      const ConstPlane band = gray.Samples().From({top, 0});
      toBits.GrayToBitmapDiffusion(band, BitPlane{bits.data(), 8}.From({top, 0}), bandRows);
      toPalette.DiffuseToPalette({band, band, band}, results.second.Samples().From({top, 0}), bandRows);
    }
    BitmapToGray({bits.data(), 8}, results.first.Samples(), kSize, 1);
    return results;
  };
  const auto whole = diffused(64);
  const auto inRows = diffused(1);
  EXPECT_NEAR(Mean(whole.first), 100, 8);
  EXPECT_NEAR(Mean(whole.second), 100, 20);
  EXPECT_TRUE(inRows.first.Shows([&](LongPoint at) { return whole.first.Samples()[at]; }));
  EXPECT_TRUE(inRows.second.Shows([&](LongPoint at) { return whole.second.Samples()[at]; }));
}

}  // namespace
}  // namespace rows
