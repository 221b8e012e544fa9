/*
 * Fills 32 by 32 documents from rules that give a sample for each place, composites them and
 * compares the pixels with colours worked out by hand or by ColorSpec. GiveImage builds the image,
 * SetupOf turns the document and a channel mask into a display setup, and ColorAt asks for one
 * pixel of it. The colour table and dot range have to be set before the setup is made from them.
 * The last test checks how Zoom rounds.
 */
#include "document/view/screen_compositor.h"

#include <gtest/gtest.h>

#include <vector>

#include "document/image/image_document.h"
#include "document/view/zoom.h"
#include "pixels/testing/test_pixels.h"
#include "shell/preferences_record.h"
#include "testing/printers.h"

namespace {

constexpr LongRect kBounds = {0, 0, 32, 32};

// Slots follow the order of the rules, so rules beyond the mode's own channels become alpha
// channels.
void GiveImage(TImageDocument& document, ImageMode mode, int depth, const std::vector<PixelRule>& channels) {
  auto image =
      MakeCounted<TImageData>(kBounds, ChannelLayout{mode, depth, static_cast<int>(channels.size())});
  for (int slot = 0; const PixelRule& rule : channels)
    image->SetChannelRef(slot++, NewBufferOf(kBounds, rule, depth));
  document.ExchangeImageData(image);
}

PixelRule All(uint8_t value) {
  return [value](LongPoint) { return value; };
}

PixelRule Stripes(uint8_t even, uint8_t odd) {
  return [=](LongPoint at) { return at.h % 2 == 0 ? even : odd; };
}

DisplaySetup SetupOf(const TImageDocument& document, ChannelMask shown) {
  return SetupDisplay(document, document.GetMergedChannels(), document.GetBounds(), shown);
}

// The exclusive or clears the top byte of an opaque pixel and leaves 0xRRGGBB. Any other alpha
// keeps bits up there and fails the comparison.
uint32_t ColorAt(const DisplaySetup& setup, int magnification, LongPoint at) {
  uint32_t pixel = 0;
  CompositeForScreen(setup, magnification, LongRect::At(at, {1, 1}), {&pixel, 1});
  return pixel ^ 0xFF000000;
}

TEST(ScreenCompositorTest, ShowsEveryKindOfImage) {
  using enum ImageMode;
  const std::vector<PixelRule> rgb = {All(0x10), All(0x20), All(0x30)};
  // At -2, place {3, 5} is the mean of rows 6 to 7 and columns 10 to 11, one even and one odd:
  // stripes of 0 and 200 give 100, or 0x64. Ink samples are inverted, 255 being no ink: black at
  // 128 takes green from 255 to 0x80 and blue from 128 to 0x40.
  const struct {
    const char* what;
    ImageMode mode;
    int depth;
    std::vector<PixelRule> channels;
    ChannelMask shown;
    uint32_t halfSize;
  } cases[] = {
      {"fine stripes blend", kGreyscale, 8, {Stripes(0, 200)}, 1, 0x646464},
      {"bits blend", kBitmap, 1, {Stripes(0, 255)}, 1, 0x808080},
      {"16 bits", kRGB, 16, rgb, 0b111, 0x102030},
      {"colours blend, not indexes", kIndexed, 8, {Stripes(1, 3)}, 1, 0x640032},
      {"two of three", kRGB, 8, rgb, 0b101, 0x100030},
      {"one alone is grey", kRGB, 8, rgb, 0b010, 0x202020},
      {"hidden inks are none", kCMYK, 8, {All(255), All(0), All(0), All(255)}, 0b1001, 0xFFFFFF},
      {"inks", kCMYK, 8, {All(0), All(255), All(128), All(128)}, 0b1111, 0x008040},
      {"Lab grey", kLab, 8, {All(128), All(128), All(128)}, 0b111, 0x777777},
      {"hidden tints are neutral", kLab, 8, {All(255), All(128), All(0)}, 0b011, 0xFFFFFF},
      {"an alpha channel alone", kGreyscale, 8, {All(9), All(0x40)}, 0b10, 0x404040},
      {"an alpha channel veils in red", kGreyscale, 8, {All(0), All(0)}, 0b11, 0x800000},
      {"two alpha channels lie on white", kGreyscale, 8, {All(0), All(0), All(255)}, 0b110, 0xFF7F7F},
  };
  for (const auto& each : cases) {
    TImageDocument document;
    GiveImage(document, each.mode, each.depth, each.channels);
    document.Properties().colorTable.red[1] = 200;
    document.Properties().colorTable.blue[3] = 100;
    EXPECT_EQ(ColorAt(SetupOf(document, each.shown), -2, {3, 5}), each.halfSize) << each.what;
  }
}

TEST(ScreenCompositorTest, InksAndLabLookLikeTheColorsThatArePaintedWith) {
  const auto noise = [](int seed) -> PixelRule {
    return [=](LongPoint at) { return uint8_t((at.v * 32 + at.h) * seed / 4); };
  };
  const std::vector<PixelRule> rules = {noise(1), noise(149), noise(421), noise(907)};
  for (const ImageMode mode : {ImageMode::kCMYK, ImageMode::kLab}) {
    TImageDocument document;
    GiveImage(document, mode, 8, rules);
    const DisplaySetup setup = SetupOf(document, CompositeMaskForMode(mode));
    // The area begins in the middle of an enlarged pixel.
    constexpr LongRect kArea = {1, 1, 64, 64};
    std::vector<uint32_t> shown(kArea.Height() * kArea.Width());
    CompositeForScreen(setup, 2, kArea, {shown.data(), kArea.Width()});

    for (int index = 0; const uint32_t pixel : shown) {
      // The area starts at 1, so its first column shows image column (0 + 1) / 2 = 0 and its
      // second (1 + 1) / 2 = 1.
      const LongPoint at = {(index / kArea.Width() + 1) / 2, (index % kArea.Width() + 1) / 2};
      ++index;
      const auto sample = [&](int slot) { return uint8_t(rules[slot](at)); };
      ColorSpec color;
      color.SetLab8({sample(0), sample(1), sample(2)});
      // Replaces the Lab colour just set. Lab documents get a fourth channel too, which the
      // composite mask leaves out.
      if (mode == ImageMode::kCMYK) color.SetCMYK8({sample(0), sample(1), sample(2), sample(3)});
      const RGB8 expected = color.GetRGB8();
      ASSERT_NEAR(LaneOf(pixel, Lane::kRed), expected[0], 1) << index;
      ASSERT_NEAR(LaneOf(pixel, Lane::kGreen), expected[1], 1) << index;
      ASSERT_NEAR(LaneOf(pixel, Lane::kBlue), expected[2], 1) << index;
    }
  }
}

TEST(ScreenCompositorTest, InksCountWithinTheDotRangeOfTheirFile) {
  TImageDocument document;
  GiveImage(document, ImageMode::kCMYK, 8, {All(10), All(70), All(250), All(220)});
  document.Properties().dotRange = DotRange{20, 220};
  // The range 20 to 220 is stretched to 0 to 255 and clamped: 10 gives 0, 70 gives 50 * 255 / 200,
  // about 0x40, and 250 gives 255. Alone, the channel shows its stored 70, or 0x46.
  EXPECT_EQ(ColorAt(SetupOf(document, 0b1111), 1, {3, 5}), 0x0040FFu);
  EXPECT_EQ(ColorAt(SetupOf(document, 0b0010), 1, {3, 5}), 0x464646u);
}

TEST(ScreenCompositorTest, TheChequerboardKeepsItsSizeOnTheScreen) {
  PreferencesRecord preferences = GetPreferences();
  preferences.grid.shown = true;
  ApplyPreferences(preferences);
  TImageDocument document;
  GiveImage(document, ImageMode::kGreyscale, 8, {All(0)});
  DisplaySetup setup = SetupOf(document, 1);
  setup.transparency = NewBufferOf(kBounds, [](LongPoint at) { return at.v < 16 ? 0 : 255; });

  // Squares are 8 screen pixels wide, two image pixels at 4. View row 64 is image row 16, where
  // the image is opaque and hides them.
  EXPECT_EQ(ColorAt(setup, 4, {0, 7}), 0xFFFFFFu);
  EXPECT_EQ(ColorAt(setup, 4, {0, 8}), 0xCCCCCCu);
  EXPECT_EQ(ColorAt(setup, 4, {64, 8}), 0u);
}

TEST(ZoomTest, MapsBetweenImageAndView) {
  EXPECT_EQ((Zoom{-3, 1}.ImageToViewPoint({5, 6})), LongPoint({2, 2}));
  // Ten view pixels at 1:3 need 28 image pixels, the fewest that make ten when the division rounds
  // up.
  EXPECT_EQ((Zoom{-3, 1}.ViewToImageRect({0, 0, 10, 10})), LongRect({0, 0, 28, 28}));
  EXPECT_EQ((Zoom{-3, 1}.ImageToViewRect({4, 4, 5, 5})), LongRect({1, 1, 2, 2}));
  // Points left of or above the image round down, not towards zero: -1 / 2 gives -1.
  EXPECT_EQ((Zoom{4, 2}.ViewToImagePoint({-1, 7})), LongPoint({-1, 3}));
}

}  // namespace
