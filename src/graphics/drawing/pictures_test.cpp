/*
 * Compiles small resources for each test and reads them back through the calls that programs use.
 * The first test follows one drawing through its forms as picture, tile and cursor, and the second
 * covers pattern lists and colour tables. Both also ask for numbers that have no resource.
 */
#include "graphics/drawing/pictures.h"

#include <gmock/gmock.h>

#include <fstream>

#include "codes/foundation/resources.h"
#include "graphics/colors/color_table.h"
#include "graphics/ports/pattern.h"
#include "graphics/testing/sketch.h"
#include "platform/host.h"
#include "resource_compiler/testing/test_resources.h"
#include "testing/expect_failure.h"
#include "testing/temporary_folder.h"

namespace {

TEST(Pictures, ComeOutOfTheResourcesAsTheyWereDrawn) {
  const platform::Host host;
  const TemporaryFolder folder;
  const std::filesystem::path svg = folder.Path() / "corners.svg";
  // The blue part starts at x = 1.5. At ratio 1 it covers half of column 1, which shows as '+',
  // and at ratio 2 it starts exactly at device column 3.
  std::ofstream(svg) << R"(<svg xmlns="http://www.w3.org/2000/svg" width="3" height="2" viewBox="0 0 3 2">)"
                        R"(<rect width="1" height="1" fill="red"/>)"
                        R"(<rect x="1.5" y="1" width="1.5" height="1" fill="blue"/></svg>)";
  const std::string file = '"' + svg.string() + '"';
  const TestResources resources("picture 30001 " + file + "\ntile 30002 " + file + "\ncursor 30003 " + file +
                                " x=1 y=1");

  const std::optional<platform::Image> picture = GetPictureResource(30001);
  ASSERT_TRUE(picture);
  for (const auto& [ratio, sketch] :
       {std::pair(1, Sketch{"r..", ".+b"}), std::pair(2, Sketch{"rr....", "rr....", "...bbb", "...bbb"})}) {
    Paper port(picture->Size(), ratio);
    DrawPicture(port, *picture, port.PortRect());
    EXPECT_EQ(SketchOf(port), sketch);
  }

  // Wider and higher than the 3 x 2 tile, so that it has to repeat in both directions and is cut
  // off at the edges.
  Paper port({3, 5});
  FillRectWithPixPattern(port, port.PortRect(), GetPixPatternResource(30002).value());
  EXPECT_EQ(SketchOf(port), (Sketch{"r..r.", ".+b.+", "r..r."}));

  // The number exists, but as a tile: numbers are looked up within their type.
  EXPECT_FALSE(GetPictureResource(30002));
  EXPECT_NO_THROW(SetCursorById(30003));
  EXPECT_NO_THROW(SetCursorById(30004));
}

TEST(Pictures, PatternsAndColorTablesComeFromTheResources) {
  const TestResources resources(R"(
    patterns 30001 {
      pattern 0 0 0 0 0 0 0 0
      pattern 1 2 3 4 5 6 7 8
    }
    colors 30001 { color "#123456"; color "#ffffff" })");
  EXPECT_EQ(GetIndexedPattern(30001, 2), (Pattern{{1, 2, 3, 4, 5, 6, 7, 8}}));
  // Patterns in a list count from 1, so with two of them 0 and 3 are the nearest wrong indexes.
  for (const int index : {0, 3}) {
    EXPECT_EQ(FailureCodeOf([&] { GetIndexedPattern(30001, index); }), kErrResourceNotFound);
  }
  EXPECT_THAT(GetColorTableById(30001), testing::ElementsAre(ToRGB16Color(0x123456), kWhiteColor));
  // Without a resource, the colour cube takes the place of the table.
  EXPECT_EQ(GetColorTableById(30002), NewColorCubeTable(6));
}

}  // namespace
