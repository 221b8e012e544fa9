#include "graphics/colors/color.h"

#include <gmock/gmock.h>

#include <array>
#include <cstdlib>

#include "graphics/colors/color_table.h"

namespace {

MATCHER_P2(IsWithin, tolerance, color, "") {
  return std::abs(arg.red - color.red) <= tolerance && std::abs(arg.green - color.green) <= tolerance &&
         std::abs(arg.blue - color.blue) <= tolerance;
}

TEST(ColorModels, GiveTheKnownValues) {
  EXPECT_EQ(ConvertRGBToHSL({0xFFFF, 0, 0}), (HSLColor{0, 65535, 32767}));
  EXPECT_EQ(ConvertRGBToHSL({0, 0, 0xFFFF}), (HSLColor{43690, 65535, 32767}));
  EXPECT_EQ(ConvertRGBToHSL({0x4001, 0x4001, 0x4001}), (HSLColor{0, 0, 0x4000}));
  EXPECT_EQ(ConvertRGBToHSV({0x8000, 0x4000, 0x8000}), (HSVColor{54612, 32767, 0x8000}));
  EXPECT_EQ(ConvertRGBToHSV(kBlackColor), HSVColor{});
  EXPECT_EQ(ConvertHSVToRGB({0x8000, 0xFFFF, 0xFFFF}), (RGB16Color{0, 0xFFFF, 0xFFFF}));
  EXPECT_EQ(ConvertHSLToRGB({0x1234, 0, 0xABCD}), (RGB16Color{0xABCD, 0xABCD, 0xABCD}));
}

TEST(ColorModels, LeadBackToTheColor) {
  for (const RGB16Color color : NewColorCubeTable(6)) {
    EXPECT_THAT(ConvertHSLToRGB(ConvertRGBToHSL(color)), IsWithin(12, color));
    EXPECT_THAT(ConvertHSVToRGB(ConvertRGBToHSV(color)), IsWithin(12, color));
  }
}

TEST(ColorTables, HaveTheirEntriesInOrder) {
  using testing::ElementsAre;
  EXPECT_THAT(MakeRampTable(4),
              ElementsAre(kBlackColor, ToRGB16Color(0x555555), ToRGB16Color(0xAAAAAA), kWhiteColor));
  EXPECT_THAT(MakeRampTable(3, RampChannel::kGreen, RampOrder::kLightFirst),
              ElementsAre(ToRGB16Color(0x00FF00), ToRGB16Color(0x008000), kBlackColor));
  EXPECT_EQ(MakeRGBCubeTable(2)[3], ToRGB16Color(0xFFFF00));

  const ColorTableRecord cube = NewColorCubeTable(6);
  ASSERT_EQ(cube.size(), 235U);
  EXPECT_EQ(cube[36 + 2 * 6 + 3], ToRGB16Color(0x336699));
  EXPECT_EQ(cube[216], (RGB16Color{0x0600, 0x0600, 0x0600}));
  EXPECT_EQ(NearestTableColor(ToRGB16Color(0xFEE5B0), cube), 234U);

  std::array<uint8_t, 768> planes{};
  planes[1] = 0x12;
  planes[257] = 0x34;
  planes[513] = 0x56;
  EXPECT_THAT(ColorTableFromRGBArrays(planes, 2), ElementsAre(kBlackColor, ToRGB16Color(0x123456)));
}

}  // namespace
