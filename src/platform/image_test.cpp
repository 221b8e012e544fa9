/*
 * Checks the rounding of device grids, what survives a resize, and the rendering of SVG text into
 * device pixels. The ratios include fractional ones, where rounded edges and plain division can
 * disagree.
 */
#include "platform/image.h"

#include <gmock/gmock.h>

#include "platform/font.h"
#include "platform/svg.h"
#include "testing/expect_failure.h"
#include "testing/printers.h"

namespace platform {
namespace {

TEST(DeviceGrid, EveryDevicePixelBelongsToTheLogicalPixelThatCoversIt) {
  for (const double ratio : {1.0, 1.1, 1.25, 4.0 / 3, 1.5, 1.75, 2.0, 3.0}) {
    const DeviceGrid grid(ratio);
    for (int32_t logical = -200; logical < 200; ++logical) {
      // Walks the device pixels from one logical edge to the next, below zero as well, so both
      // directions of the conversion must agree on each edge.
      for (int32_t device = grid.ToDevice(logical); device < grid.ToDevice(logical + 1); ++device) {
        ASSERT_EQ(grid.ToLogical(device), logical) << "ratio " << ratio;
      }
    }
  }
}

TEST(Image, ResizingKeepsThePictureUnlessTheRatioChanges) {
  Image image({2, 2}, 2, kWhitePixel);
  image.Resize({1, 3}, 2, kBlackPixel);
  EXPECT_EQ(image.DeviceSize(), (LongPoint{2, 6}));
  // The old picture was 4 by 4 device pixels, so column 3 is its last and column 4 is new.
  EXPECT_EQ(image.At({1, 3}), kWhitePixel);
  EXPECT_EQ(image.At({1, 4}), kBlackPixel);

  image.Resize({1, 3}, 1, kBlackPixel);
  EXPECT_THAT(std::vector(image.Pixels().begin(), image.Pixels().end()), testing::Each(kBlackPixel));
}

TEST(Svg, IsRenderedInDevicePixelsOnATransparentGround) {
  const FontsWithoutDisplay toolkit;
  constexpr std::string_view kRedLeftHalf =
      R"(<svg xmlns="http://www.w3.org/2000/svg" width="8" height="4" viewBox="0 0 8 4">)"
      R"(<rect width="4" height="4" fill="red"/></svg>)";
  EXPECT_EQ(SvgSize(kRedLeftHalf), (LongPoint{4, 8}));

  const Image image = RenderSvg(kRedLeftHalf, {8, 16}, 1.5);
  // At 1.5 the picture has 12 rows and 24 columns; the red half ends before column 12.
  EXPECT_EQ(image.At({11, 11}), 0xFFFF0000);
  EXPECT_EQ(image.At({11, 12}), kTransparentPixel);

  EXPECT_EQ(SvgSize("<html>"), std::nullopt);
  EXPECT_EQ(FailureCodeOf([] { RenderSvg("<html>", {8, 8}); }), kErrBadParameter);
}

}  // namespace
}  // namespace platform
