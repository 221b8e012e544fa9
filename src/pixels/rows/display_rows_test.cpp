/*
 * Checks the display routines, and those that examine or recover transparency, against slow rules
 * that give the expected pixel for a position. A Pixels block is filled from such a rule, a
 * routine changes it through Plane(), and Shows() builds a second block from the expected rule to
 * compare with. Several tests run one routine after another on the same block, so the later ones
 * start from what the earlier ones left.
 */
#include "pixels/rows/display_rows.h"

#include <gmock/gmock.h>

#include <functional>

#include "pixels/rows/rendering_rows.h"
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
  // Compares the gaps too, since both blocks are made with the same filler. A routine that writes
  // past the end of a row into its gap fails here.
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
  // Row 128, column 10 has alpha 128, red 10, green 245 and blue 87. A row thus has one alpha
  // throughout, which lets the tests use at.v for it.
  return PackPixel(at.v, at.h, 255 - at.h, at.h + 77);
}

TEST(DisplayRows, ChannelsBecomePixelsAlsoWhenReduced) {
  const PixelRule rules[] = {Noise(1), Noise(2), Noise(3), Noise(4)};
  MapTable inverted;
  for (int i = 0; i < 256; ++i) inverted[i] = 255 - i;

  for (const int step : {1, 3}) {
    std::vector<TestBlock> channels;
    for (const PixelRule& rule : rules) channels.emplace_back(LongPoint{15, 213}, rule, Layout::kPaddedRows);
    // Every third sample of 15 by 213 gives just the 5 by 71 pixels below. With step 1 only the
    // corner of the channels is read.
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
    // Takes the sample from each of the three colours at once. None can borrow from the next, as a
    // sample is at most 255: 5 gives 0xFFFAFAFA.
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
    // The block must be made anew, because compositing has left 255 as the alpha of each pixel.
    pixels = Pixels({256, 256}, AlphaAndColor);
    BlendOverlayColor(pixels.Plane(), pixels.size, ramp, color);
    EXPECT_TRUE(pixels.Shows([&](LongPoint at) { return Over(AlphaAndColor(at), ramp[at.v], color); }));
  }
}

TEST(DisplayRows, TheCheckerboardFollowsItsPhase) {
  const Checkerboard board{{-3, 21}, 4, 0xFFFFFFFF, 0xFF808080};
  const auto square = [&](LongPoint at) {
    // The phase of -3 is written as 5, one whole period of two squares further on, because
    // division rounds towards zero and would make the squares around row 0 too large. At the
    // corner, 5 / 4 + 21 / 4 = 6 is even, so the first colour is expected.
    return ((at.v + 5) / 4 + (at.h + 21) / 4) % 2 ? board.second : board.first;
  };
  Pixels pixels({256, 251}, AlphaAndColor);
  CompositeOverChecker(pixels.Plane(), pixels.size, board);
  EXPECT_TRUE(pixels.Shows([&](LongPoint at) { return Over(AlphaAndColor(at), at.v, square(at)); }));
  FillChecker(pixels.Plane(), pixels.size, board);
  EXPECT_TRUE(pixels.Shows(square));
}

TEST(RenderingRows, TwoRenderingsTellColourAndTransparency) {
  // The colour expected is the one already weighted by its alpha. In the fifth case blue differs
  // by 55 between the renderings, so the alpha is 255 - 55 = 200 and red is 156 - 55 = 101. In the
  // last case blue doesn't differ, which means opaque although red and green differ by 100.
  const struct {
    uint8_t onBlack[3], onWhite[3];
    std::vector<uint8_t> colourAndAlpha;
    bool isPartlyTransparent, isGray, isBlackAndWhite;
  } cases[] = {{{0, 0, 0}, {0, 0, 0}, {0, 0, 0, 255}, false, true, true},
               {{0, 0, 0}, {255, 255, 255}, {255, 255, 255, 0}, true, true, true},
               {{9, 9, 9}, {9, 9, 9}, {9, 9, 9, 255}, false, true, false},
               {{255, 255, 0}, {255, 255, 0}, {255, 255, 0, 255}, false, false, false},
               {{100, 50, 0}, {156, 106, 55}, {101, 51, 0, 200}, true, false, false},
               {{100, 50, 0}, {200, 150, 0}, {200, 150, 0, 255}, false, false, false}};
  for (const auto& [onBlack, onWhite, colourAndAlpha, isPartlyTransparent, isGray, isBlackAndWhite] : cases) {
    // The 77 in the top byte must not show in the results.
    uint32_t black = PackPixel(77, onBlack[0], onBlack[1], onBlack[2]);
    std::vector<uint8_t> found = {onWhite[0], onWhite[1], onWhite[2], 7};
    RenderingTraits traits;
    RecoverTransparency({&black, 1}, {{{&found[0]}, {&found[1]}, {&found[2]}}}, {&found[3]}, {1, 1}, traits);
    EXPECT_EQ(found, colourAndAlpha);
    EXPECT_EQ(traits.isPartlyTransparent, isPartlyTransparent);
    EXPECT_EQ(traits.isGray, isGray);
    EXPECT_EQ(traits.isBlackAndWhite, isBlackAndWhite);
  }
}

TEST(RenderingRows, OnePixelDecidesWhatAllHaveInCommon) {
  const auto pixelsWith = [](uint32_t last) {
    // The odd pixel is the last one of the last row, so a check that stops too early misses it.
    return Pixels({2, 3}, [=](LongPoint at) { return at == LongPoint{1, 2} ? last : 0x00FFFFFF; });
  };
  // ArePixelsBlackOrWhite is expected to say yes to 0x00FFFFFE and 0x00FF00FF, so its answer means
  // black and white only together with ArePixelsGray.
  const std::tuple<uint32_t, bool, bool, bool> cases[] = {{0x00000000, true, true, false},
                                                          {0x00808080, true, false, false},
                                                          {0x01FFFFFF, true, true, true},
                                                          {0x00FFFFFE, false, true, false},
                                                          {0x00FF00FF, false, true, false}};
  for (const auto& [last, isGray, isBlackOrWhite, isUsed] : cases) {
    Pixels pixels = pixelsWith(last);
    EXPECT_EQ(ArePixelsGray(pixels.Plane(), pixels.size), isGray) << last;
    EXPECT_EQ(ArePixelsBlackOrWhite(pixels.Plane(), pixels.size), isBlackOrWhite) << last;
    EXPECT_EQ(IsScratchLaneUsed(pixels.Plane(), pixels.size), isUsed) << last;
  }
}

TEST(DisplayRows, ZoomRepeatsPixelsAndLanes) {
  Pixels small({3, 37}, AlphaAndColor);
  // 2, 3 and 4 have loops of their own in ZoomXRGB; 1, 7 and 16 take the general one.
  for (const int factor : {1, 2, 3, 4, 7, 16}) {
    const auto zoomed = [&](LongPoint at) { return AlphaAndColor({at.v / factor, at.h / factor}); };
    Pixels large({3 * factor, 37 * factor});
    ZoomByteRows(small.Plane().Samples(Lane::kGreen), large.Plane().Samples(Lane::kGreen), small.size,
                 factor);
    // The block started as zeros, so the other three lanes must still be zero here.
    EXPECT_TRUE(large.Shows([&](LongPoint at) { return zoomed(at) & 0xFF00; }));
    ZoomXRGB(small.Plane(), large.Plane(), small.size, factor);
    EXPECT_TRUE(large.Shows(zoomed));
  }
}

}  // namespace
}  // namespace rows
