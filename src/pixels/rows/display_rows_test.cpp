#include "pixels/rows/display_rows.h"

#include <gmock/gmock.h>

#include <functional>

#include "pixels/testing/test_block.h"

namespace rows {
namespace {

using PixelAt = std::function<uint32_t(LongPoint)>;

// With a gap behind each row, which must stay as it is.
struct Pixels {
  explicit Pixels(
      LongPoint size, const PixelAt& rule = [](LongPoint) { return 0; })
      : size(size), words(size.v * (size.h + 3), 0x12345678) {
    for (int v = 0; v < size.v; ++v) {
      for (int h = 0; h < size.h; ++h) Plane().Row(v)[h] = rule({v, h});
    }
  }

  PixelPlane Plane() { return {words.data(), size.h + 3}; }
  bool Shows(const PixelAt& rule) const { return words == Pixels(size, rule).words; }

  LongPoint size;
  std::vector<uint32_t> words;
};

uint32_t Over(uint32_t pixel, int alpha, uint32_t background) {
  const auto part = [&](Lane lane) {
    return PlainApproach(LaneOf(pixel, lane), LaneOf(background, lane), 255 - alpha);
  };
  return OpaquePixel(part(Lane::kRed), part(Lane::kGreen), part(Lane::kBlue));
}

// Every alpha with every value of each colour.
uint32_t AlphaAndColor(LongPoint at) {
  return PackPixel(at.v, at.h, 255 - at.h, at.h + 77);
}

TEST(DisplayRows, ChannelsBecomePixelsAlsoWhenReduced) {
  const PixelRule rules[] = {Noise(1), Noise(2), Noise(3), Noise(4)};
  MapTable inverted;
  for (int i = 0; i < 256; ++i) inverted[i] = 255 - i;

  for (const int step : {1, 3}) {
    std::vector<TestBlock> channels;
    for (const PixelRule& rule : rules) channels.emplace_back(LongPoint{15, 213}, rule, Layout::kPaddedRows);
    const auto plane = [&](int i) { return ConstPlane(channels[i].Samples().Sampled(step)); };
    const auto sample = [&](int i, LongPoint at) { return uint32_t{rules[i]({at.v * step, at.h * step})}; };
    const auto color = [&](LongPoint at) { return sample(1, at) << 16 | sample(2, at) << 8 | sample(3, at); };

    Pixels pixels({5, 71});
    PlanesToXRGB(plane(1), plane(2), plane(3), pixels.Plane(), pixels.size);
    EXPECT_TRUE(pixels.Shows([&](LongPoint at) { return 0xFF000000 | color(at); }));
    FourPlanesToPixels({plane(0), plane(1), plane(2), plane(3)}, pixels.Plane(), pixels.size);
    EXPECT_TRUE(pixels.Shows([&](LongPoint at) { return sample(0, at) << 24 | color(at); }));
    EXPECT_EQ((pixels.Plane().Samples(Lane::kRed)[{4, 70}]), sample(1, {4, 70}));
    GrayToXRGB(plane(0), pixels.Plane(), pixels.size, inverted);
    EXPECT_TRUE(pixels.Shows([&](LongPoint at) { return 0xFFFFFFFF - 0x010101 * sample(0, at); }));
  }
}

TEST(DisplayRows, CompositesEveryAlphaExactly) {
  for (const uint32_t color : {0x00000000u, 0xFFFFFFFFu, 0xFF01FE80u, 0x00C83264u}) {
    Pixels pixels({256, 256}, AlphaAndColor);
    CompositeOverColor(pixels.Plane(), pixels.size, color);
    EXPECT_TRUE(pixels.Shows([&](LongPoint at) { return Over(AlphaAndColor(at), at.v, color); }));

    MapTable ramp;
    for (int i = 0; i < 256; ++i) ramp[i] = 127 + i / 2;
    pixels = Pixels({256, 256}, AlphaAndColor);
    BlendOverlayColor(pixels.Plane(), pixels.size, ramp, color);
    EXPECT_TRUE(pixels.Shows([&](LongPoint at) { return Over(AlphaAndColor(at), ramp[at.v], color); }));
  }
}

TEST(DisplayRows, TheCheckerboardFollowsItsPhase) {
  const Checkerboard board{{-3, 21}, 4, 0xFFFFFFFF, 0xFF808080};
  const auto square = [&](LongPoint at) {
    return ((at.v + 5) / 4 + (at.h + 21) / 4) % 2 ? board.second : board.first;
  };
  Pixels pixels({256, 251}, AlphaAndColor);
  CompositeOverChecker(pixels.Plane(), pixels.size, board);
  EXPECT_TRUE(pixels.Shows([&](LongPoint at) { return Over(AlphaAndColor(at), at.v, square(at)); }));
  FillChecker(pixels.Plane(), pixels.size, board);
  EXPECT_TRUE(pixels.Shows(square));
}

TEST(DisplayRows, ZoomRepeatsPixelsAndLanes) {
  Pixels small({3, 37}, AlphaAndColor);
  for (const int factor : {1, 2, 3, 4, 7, 16}) {
    const auto zoomed = [&](LongPoint at) { return AlphaAndColor({at.v / factor, at.h / factor}); };
    Pixels large({3 * factor, 37 * factor});
    ZoomByteRows(small.Plane().Samples(Lane::kGreen), large.Plane().Samples(Lane::kGreen), small.size,
                 factor);
    EXPECT_TRUE(large.Shows([&](LongPoint at) { return zoomed(at) & 0xFF00; }));
    ZoomXRGB(small.Plane(), large.Plane(), small.size, factor);
    EXPECT_TRUE(large.Shows(zoomed));
  }
}

}  // namespace
}  // namespace rows
