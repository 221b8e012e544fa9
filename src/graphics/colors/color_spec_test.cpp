#include "graphics/colors/color_spec.h"

#include <gtest/gtest.h>

#include "codes/graphics/colors.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "testing/expect_failure.h"

namespace {

TEST(ColorSpec, KnownColorsInEverySpace) {
  const struct {
    RGB8 rgb;
    HSBDegrees hsb;
    CMYK8 cmyk;
    Lab8 lab;
    int grayPercent;
  } cases[] = {
      {{0, 0, 0}, {0, 0, 0}, {255, 255, 255, 0}, {0, 128, 128}, 100},
      {{255, 255, 255}, {0, 0, 100}, {255, 255, 255, 255}, {255, 128, 128}, 0},
      {{128, 128, 128}, {0, 0, 50}, {255, 255, 255, 128}, {137, 128, 128}, 50},
      {{255, 0, 0}, {0, 100, 100}, {255, 0, 0, 255}, {138, 209, 198}, 70},
      {{0, 255, 0}, {120, 100, 100}, {0, 255, 0, 255}, {224, 49, 209}, 41},
      {{0, 0, 255}, {240, 100, 100}, {0, 0, 255, 255}, {75, 196, 16}, 89},
  };
  for (const auto& [rgb, hsb, cmyk, lab, grayPercent] : cases) {
    SCOPED_TRACE(testing::PrintToString(rgb));
    const ColorSpec color = ColorSpec::FromRGB8(rgb[0], rgb[1], rgb[2]);
    EXPECT_EQ(color.GetHSBDegrees(), hsb);
    EXPECT_EQ(color.GetCMYK8(), cmyk);
    EXPECT_EQ(color.GetLab8(), lab);
    EXPECT_EQ(color.GetGrayPercent(), grayPercent);
  }
}

TEST(ColorSpec, BytesComeBackFromTheirOwnSpaceAndByWayOfOthers) {
  for (int level = 0; level < 256; ++level) {
    SCOPED_TRACE(level);
    const auto a = uint8_t(level), b = uint8_t(level * 7), c = uint8_t(255 - level);
    ColorSpec color;
    color.SetGrayByte(a);
    EXPECT_EQ(color.GetGrayByte(), a);
    EXPECT_EQ(color.GetRGB8(), (RGB8{a, a, a}));
    color.SetLab8({a, b, c});
    EXPECT_EQ(color.GetLab8(), (Lab8{a, b, c}));
    color.SetCMYK8({a, b, c, a});
    EXPECT_EQ(color.GetCMYK8(), (CMYK8{a, b, c, a}));

    const ColorSpec rgb = ColorSpec::FromRGB8(a, b, c);
    color.SetHSB16(rgb.GetHSB16());
    EXPECT_EQ(color.GetRGB8(), (RGB8{a, b, c}));
    color.SetCMYK8(rgb.GetCMYK8());
    EXPECT_EQ(color.GetRGB8(), (RGB8{a, b, c}));
    color.SetLab8({a, 128, 128});
    color.SetRGB16(color.GetScreenRGB());
    EXPECT_EQ(color.GetLab8(), (Lab8{a, 128, 128}));
  }
}

TEST(ColorSpec, StoredForm) {
  const ColorSpec color = ColorSpec::FromRGB8(255, 1, 0);
  std::vector<uint8_t> bytes;
  TByteWriter writer(bytes);
  color.WriteTo(writer);
  EXPECT_EQ(bytes, (std::vector<uint8_t>{0, 0, 255, 255, 1, 1, 0, 0, 0, 0}));

  writer.WriteShortArray(std::array<int16_t, 5>{99});
  TByteReader reader(bytes);
  ColorSpec read;
  read.ReadFrom(reader);
  EXPECT_EQ(FailureCodeOf([&] { read.ReadFrom(reader); }), kErrBadColorSpace);
  EXPECT_EQ(read, color);
}

}  // namespace
