/*
 * Converts pixels between colour models and maps them through tables, either in place as packed
 * 32-bit pixels or on separate planes. ConvertPixels splits each packed pixel into four lanes,
 * whose meaning depends on the model, and stores what the conversion returns. Hue, saturation and
 * ink conversions first sort a colour's channels by size, which gives its hue sector, chroma and
 * lightness. The tables come from the caller; just the hue curve and the sector order are fixed
 * here.
 */
#include "pixels/rows/convert_rows.h"

#include <algorithm>

#include "pixels/rows/arithmetic.h"
#include "pixels/rows/sample_loop.h"
#include "pixels/rows/tone_tables.h"

namespace rows {
namespace {

// How much red each hue has.
constexpr MapTable kHueCurve = [] {
  constexpr uint8_t kSlope[] = {244, 237, 231, 224, 218, 211, 205, 199, 193, 187, 182, 176, 170, 165,
                                159, 153, 148, 142, 137, 132, 126, 121, 115, 110, 104, 99,  93,  88,
                                82,  76,  71,  65,  59,  53,  47,  40,  34,  28,  21,  14,  7};
  MapTable curve{};
  // The curve is symmetric: 255 up to hue 43, falling from 44 to 84, and 0 from 85 to 170, then
  // the same backwards. The 41 slope entries fit hues 44 to 84 exactly.
  for (int hue = 0; hue < 85; ++hue) curve[hue] = curve[255 - hue] = hue < 44 ? 255 : kSlope[hue - 44];
  return curve;
}();

uint32_t PixelOfHue(uint8_t hue, uint8_t chroma, uint8_t least) {
  const auto part = [=](int turn) {
    return ClampToByte(Product(kHueCurve[(hue + turn) & 255], chroma) + least);
  };
  // Green and blue use red's curve a third of a turn away, so red peaks around hue 0, green around
  // 85 and blue around 170. The mask in `part` wraps the turn at 256.
  return OpaquePixel(part(0), part(-85), part(85));
}

template <typename Convert>
void ConvertPixels(PixelPlane pixels, LongPoint size, Convert convert) {
  for (int row = 0; row < size.v; ++row) {
    uint32_t* line = pixels.Row(row);
    for (int i = 0; i < size.h; ++i) {
      const uint32_t pixel = line[i];
      line[i] = convert(LaneOf(pixel, Lane::kScratch), LaneOf(pixel, Lane::kRed), LaneOf(pixel, Lane::kGreen),
                        LaneOf(pixel, Lane::kBlue));
      KeepLoopScalar();
    }
  }
}

// The three colours by their size. Of equal ones, the earlier counts as the larger.
struct SortedColor {
  // Ties go to the earlier channel for the largest but to the later one for the smallest, so the
  // two places always differ, even for gray, where they are 0 and 2. The three places add up to 3,
  // which gives the middle one.
  explicit SortedColor(const std::array<uint8_t, 3>& color)
      : mostAt(color[0] >= std::max(color[1], color[2]) ? 0
               : color[1] >= color[2]                   ? 1
                                                        : 2),
        leastAt(color[2] <= std::min(color[0], color[1]) ? 2
                : color[1] <= color[0]                   ? 1
                                                         : 0),
        most(color[mostAt]),
        middle(color[3 - mostAt - leastAt]),
        least(color[leastAt]) {}

  // Members are initialized in this order, so the places must stay before the values that are read
  // through them.
  int mostAt;
  int leastAt;
  int most;
  int middle;
  int least;
};

// Which colour is largest and which smallest in each sixth of the turn. The middle one rises in the even
// ones.
constexpr int kMostInSector[] = {0, 1, 1, 2, 2, 0};
constexpr int kLeastInSector[] = {2, 2, 0, 0, 1, 1};

int HueOf(const SortedColor& color) {
  const int chroma = color.most - color.least;
  // Gray has no hue; 0 stands in and the division below is avoided.
  if (chroma == 0) return 0;
  // The two tables hold all six pairs of different places, so the search always ends.
  int sector = 0;
  while (kMostInSector[sector] != color.mostAt || kLeastInSector[sector] != color.leastAt) ++sector;
  const int ratio = (256 * (color.middle - color.least) + chroma / 2) / chroma;
  // Each sector has 256 steps, and in odd ones the middle colour falls. For 120, 200, 100 the
  // sector is 1 and the ratio (256 * 20 + 50) / 100 = 51, so the hue is 256 + 205 = 461.
  return (sector * 256 + (sector % 2 == 0 ? ratio : 256 - ratio)) % kHueSteps;
}

std::array<uint8_t, 3> ColorOfHue(int hue, int chroma, int least) {
  const int sector = hue / 256;
  const int ratio = sector % 2 == 0 ? hue % 256 : 256 - hue % 256;
  std::array<uint8_t, 3> color;
  // All three get the middle value first, then the largest and smallest are overwritten. Hue 461
  // with chroma 100 and least 100 has ratio 51, which gives 100 + 20 = 120 and so undoes HueOf.
  color.fill(static_cast<uint8_t>(least + ((chroma * ratio + 128) >> 8)));
  color[kMostInSector[sector]] = static_cast<uint8_t>(least + chroma);
  color[kLeastInSector[sector]] = static_cast<uint8_t>(least);
  return color;
}

std::array<uint8_t, 3> Adjusted(const SortedColor& color, const HueSaturationTables& tables) {
  const int hue = HueOf(color);
  const int chroma = color.most - color.least;
  // The shift grows with the chroma, so grays keep their lightness. An entry of 8192 would add the
  // whole chroma.
  const int light = (tables.lightness[hue] * chroma + 4096) >> 13;
  // Twice the lightness, which keeps the half steps, from 0 for black to 510 for white.
  const int sum = std::clamp(color.most + color.least + light, 0, 510);
  // An entry of 256 keeps the chroma, apart from the lightness shift.
  const int wanted = ((chroma - light) * tables.saturation[hue] + 127) >> 8;
  // Limits the chroma so that both ends stay within 0 to 255. A sum of 400 allows 110 at most,
  // which runs from 145 to 255.
  const int newChroma = std::clamp(wanted, 0, std::min(sum, 510 - sum));
  return ColorOfHue(tables.hue[hue] % kHueSteps, newChroma, (sum - newChroma) / 2);
}

// Interpolates between the eight corners around the colour in a grid of 33 by 33 by 33 bits, where
// a set bit counts as inside. The first channel is the most significant in the index, and each
// byte starts with its highest bit.
uint8_t GamutCoverage(const std::array<uint8_t, 3>& color, const GamutCube& gamut) {
  int inside = 0;
  int whole = 0;
  for (int corner = 0; corner < 8; ++corner) {
    int bit = 0;
    int weight = 1;
    for (int axis = 0; axis < 3; ++axis) {
      const int value = color[axis];
      const bool isUpper = corner >> axis & 1;
      // At 255 the lower corner's weight is 7 - 7 = 0, so the value lands wholly on corner 32.
      const int cellSize = value < 248 ? 8 : 7;  // the last corner stands for 255
      bit = bit * 33 + value / 8 + isUpper;
      weight *= isUpper ? value % 8 : cellSize - value % 8;
    }
    whole += weight;
    if (gamut[bit / 8] & 0x80 >> bit % 8) inside += weight;
  }
  return static_cast<uint8_t>((255 * inside + whole / 2) / whole);
}

uint8_t InkFor(const SortedColor& color, uint8_t own, const InkTables& ink) {
  // Splits the colour into white, black, gray, one primary and one secondary, with weights that
  // always add up to 255. For 200, 150, 100 they are 0, 0, 155, 50 and 50. The largest channel
  // names the primary, and the smallest, being what is lacking, the secondary.
  const int white = std::max(0, 2 * color.least - 255);
  const int black = std::max(0, 255 - 2 * color.most);
  const int gray = color.most < 128    ? color.most + color.least
                   : color.least < 128 ? 255 - color.most + color.least
                                       : 510 - color.most - color.least;
  return ClampToByte(Product(ink.secondaries[color.leastAt][own], color.middle - color.least) +
                     Product(ink.primaries[color.mostAt][own], color.most - color.middle) +
                     Product(ink.gray[own], gray) + Product(ink.white[own], white) +
                     Product(ink.black[own], black));
}

}  // namespace

void CMYKToXRGB(PixelPlane pixels, LongPoint size, const CMYKDisplayTable& table) {
  // The three cubes side by side in one word: then one sum interpolates them all.
  constexpr int kBits = 21;
  // With entries up to 255, a sum is at most 255 * 17 * 17 * 17 = 1252815, which fits in 21 bits,
  // so no part carries into the next.
  uint64_t corners[16][16][16];
  for (int c = 0; c < 16; ++c) {
    for (int m = 0; m < 16; ++m) {
      for (int y = 0; y < 16; ++y) {
        corners[c][m][y] = table.cubes[0][c][m][y] | uint64_t{table.cubes[1][c][m][y]} << kBits |
                           uint64_t{table.cubes[2][c][m][y]} << 2 * kBits;
      }
    }
  }

  const auto between = [](int ink, auto valueAt) {
    // Grid points lie 17 apart. Ink 255 uses cell 14 with 17 past it, so it takes point 15 alone
    // and nothing beyond the grid is read.
    const int cell = std::min(ink / 17, 14);
    const uint64_t past = ink - 17 * cell;
    // The weights add up to 17 and aren't divided out here; nested three deep they make 17 * 17 *
    // 17, which is removed once, with rounding, at the end.
    return valueAt(cell) * (17 - past) + valueAt(cell + 1) * past;
  };
  ConvertPixels(pixels, size, [&](uint8_t cyan, uint8_t magenta, uint8_t yellow, uint8_t black) {
    const uint64_t sums = between(cyan, [&](int c) {
      return between(magenta,
                     [&](int m) { return between(yellow, [&](int y) { return corners[c][m][y]; }); });
    });
    const auto part = [&](int index) {
      constexpr uint32_t kWhole = 17 * 17 * 17;
      const uint32_t sum = sums >> index * kBits & ((1 << kBits) - 1);
      // Black is no axis of the grid: it scales each finished part through its own table.
      return Product((sum + kWhole / 2) / kWhole, table.black[black]);
    };
    return OpaquePixel(part(0), part(1), part(2));
  });
}

void HSBToXRGB(PixelPlane pixels, LongPoint size) {
  ConvertPixels(pixels, size, [](uint8_t, uint8_t hue, uint8_t saturation, uint8_t brightness) {
    // Brightness is the largest channel, so the smallest lies one chroma below it.
    const uint8_t chroma = Product(saturation, brightness);
    return PixelOfHue(hue, chroma, brightness - chroma);
  });
}

void HSLToXRGB(PixelPlane pixels, LongPoint size) {
  ConvertPixels(pixels, size, [](uint8_t, uint8_t hue, uint8_t saturation, uint8_t lightness) {
    // Lightness is the middle between the largest and smallest channel, so the nearer end of the
    // range limits the chroma. Lightness 200 at saturation 255 gives 2 * 55 = 110, from 145 to
    // 255.
    const uint8_t chroma = 2 * std::min(lightness, Inverse(lightness)) * saturation / 255;
    return PixelOfHue(hue, chroma, lightness - chroma / 2);
  });
}

void MapPixelBytes(PixelPlane pixels, LongPoint size, const MapTable& table) {
  // All four bytes go through the table, the scratch byte too.
  ConvertPixels(pixels, size, [&](auto... lanes) { return PackPixel(table[lanes]...); });
}

void MapXRGBThroughTables(PixelPlane pixels, LongPoint size, const ColorTables& tables) {
  ConvertPixels(pixels, size, [&](uint8_t scratch, uint8_t red, uint8_t green, uint8_t blue) {
    return PackPixel(scratch, tables[0][red], tables[1][green], tables[2][blue]);
  });
}

void PlanesToGray(const ConstColorPlanes& from, Plane to, LongPoint size) {
  const auto convert = [](uint8_t red, uint8_t green, uint8_t blue, uint8_t& gray) {
    gray = Luminosity(red, green, blue);
  };
  LookUpEachSample(size, convert, from[0], from[1], from[2], to);
}

void MixPlanesToGray(const ConstColorPlanes& from, Plane to, LongPoint size, const GrayMix& mix) {
  const auto share = [&](int color, uint8_t value) {
    return uint32_t{mix.weights[color]} * mix.light.forward[value];
  };
  const auto convert = [&](uint8_t red, uint8_t green, uint8_t blue, uint8_t& gray) {
    // Adds up the weighted entries of the forward table, rounds, and goes back through the inverse
    // one before the output table. Weights that add up to 16384 leave the total at the scale of a
    // single entry.
    gray = mix.output[mix.light.inverse[(share(0, red) + share(1, green) + share(2, blue) + 8192) >> 14]];
  };
  LookUpEachSample(size, convert, from[0], from[1], from[2], to);
}

void ColorizeByLightness(const ConstColorPlanes& from, const ColorPlanes& to, LongPoint size,
                         const ColorTables& tables) {
  const auto colorize = [&](uint8_t r, uint8_t g, uint8_t b, uint8_t& red, uint8_t& green, uint8_t& blue) {
    // The mean of the largest and smallest channel, rounded down; 200, 150, 100 give 150.
    const int lightness = (std::max({r, g, b}) + std::min({r, g, b})) / 2;
    red = tables[0][lightness];
    green = tables[1][lightness];
    blue = tables[2][lightness];
  };
  LookUpEachSample(size, colorize, from[0], from[1], from[2], to[0], to[1], to[2]);
}

void HueSaturationPlanes(const ColorPlanes& pixels, ConstPlane mask, LongPoint size,
                         const HueSaturationTables& tables) {
  const auto adjust = [&](uint8_t m, uint8_t& red, uint8_t& green, uint8_t& blue) {
    const auto color =
        Adjusted(SortedColor({tables.input[red], tables.input[green], tables.input[blue]}), tables);
    // Coverage leads from the pixel's own value, not from its entry in the input table, so a mask
    // of 0 changes nothing.
    red = Approach(red, color[0], m);
    green = Approach(green, color[1], m);
    blue = Approach(blue, color[2], m);
  };
  LookUpEachSample(size, adjust, MaskOrFull(mask), pixels[0], pixels[1], pixels[2]);
}

void GamutWarningMask(const ConstColorPlanes& from, Plane mask, LongPoint size, const GamutCube& gamut) {
  const auto warn = [&](uint8_t red, uint8_t green, uint8_t blue, uint8_t& out) {
    // Turned round, so colours wholly inside the gamut give 0 and those outside 255.
    out = Inverse(GamutCoverage({red, green, blue}, gamut));
  };
  LookUpEachSample(size, warn, from[0], from[1], from[2], mask);
}

void RGBToCMYK(std::span<const ConstPlane> from, std::span<const Plane> to, LongPoint size,
               std::span<const InkTables> inks) {
  for (LongPoint at; at.v < size.v; ++at.v) {
    for (at.h = 0; at.h < size.h; ++at.h) {
      SortedColor color({from[0][at], from[1][at], from[2][at]});
      if (from.size() == 4) {
        // A fourth plane darkens the three values alike, so their places by size still hold.
        for (int* value : {&color.most, &color.middle, &color.least}) *value = Product(*value, from[3][at]);
      }
      // Each ink is looked up by the sample of its own plane, which is not scaled by the fourth.
      // `to` and `inks` need an entry for each source plane.
      for (size_t ink = 0; ink < from.size(); ++ink) to[ink][at] = InkFor(color, from[ink][at], inks[ink]);
    }
  }
}

}  // namespace rows
