/*
 * Renders short texts around one fixed origin and checks the bounds of the ink or single pixels.
 * Most expectations compare two renderings, or follow from the settings by arithmetic, so they
 * depend little on the font's exact letter shapes. Where the font's side bearings matter, a
 * tolerance takes them up.
 */
#include "tools/type/text_mask.h"

#include <gtest/gtest.h>

#include <set>

#include "commands/selection/selection_masks.h"
#include "core/failure.h"

namespace {

class TextMaskTest : public testing::Test {
protected:
  static constexpr RealPoint kOrigin = {500, 500};

  // Rendered over the source's own bounds, so pixels are addressed in image coordinates, with the
  // baseline at 500.
  static PixelBufferRef Mask(const TypeSettings& settings, double pixelsPerPoint = 1) {
    const MaskSourceRef source = NewTextMaskSource(settings, pixelsPerPoint, kOrigin);
    return RenderMaskSource(*source, source->GetSourceBounds());
  }
  static LongRect Ink(const TypeSettings& settings, double pixelsPerPoint = 1) {
    return Mask(settings, pixelsPerPoint)->GetContentBounds(0);
  }

  platform::FontsWithoutDisplay fonts_;
};

TEST_F(TextMaskTest, LengthsInPointsFollowTheResolutionAndThoseInPixelsDoNot) {
  const LongRect expected = Ink({.text = "HH\rH", .size = 24, .leading = 60, .spacing = 20});
  // Half the lengths at 2 pixels per point come to the same pixels: size 24, leading 60 and a
  // spacing of 2.
  EXPECT_EQ(Ink({.text = "HH\rH", .size = 12, .leading = 30, .spacing = 10}, 2), expected);
  EXPECT_EQ(Ink({.text = "HH\rH", .size = 24, .leading = 60, .spacing = 20, .inPoints = false}, 2), expected);
  // The second baseline lies at 500 + 60, and H stands on it.
  EXPECT_EQ(expected.bottom, 560);
  // Two letters have one gap, which grows by 20 tenths, or 2 pixels; nothing is added after the
  // last.
  EXPECT_EQ(expected.right, Ink({.text = "HH"}).right + 2);
  EXPECT_EQ(Ink({.text = "سل", .spacing = 50}), Ink({.text = "سل"})) << "joined letters stay joined";
}

TEST_F(TextMaskTest, EachAlignmentPutsTheLinesAtThePoint) {
  using enum TypeAlignment;
  // How far the ink may lie from the point because a letter's advance is wider than its ink.
  constexpr int kSideBearing = 12;
  const struct {
    TypeAlignment across, downwards;
    double shareBefore;
  } cases[] = {{kLeft, kTop, 0}, {kCentre, kMiddle, 0.5}, {kRight, kBottom, 1}};
  for (const auto& [across, downwards, shareBefore] : cases) {
    SCOPED_TRACE(shareBefore);
    const LongRect row = Ink({.text = "HHHH", .size = 100, .alignment = across});
    EXPECT_NEAR(row.left + row.Width() * shareBefore, 500, kSideBearing);
    EXPECT_EQ(row.bottom, 500);

    const LongRect column = Ink({.text = "HHHH", .size = 100, .alignment = downwards});
    // The origin has equal coordinates, so a turned line starts as far down as the level one
    // starts across.
    EXPECT_EQ(column.top, row.left);
    EXPECT_NEAR((column.left + column.right) / 2, 500, kSideBearing);
    const LongRect two = Ink({.text = "HHHH\rHH", .size = 100, .alignment = downwards, .leading = 150});
    // The second line is shorter and lies 150 further left, so only the left edge changes.
    EXPECT_EQ(two, (LongRect{column.top, column.left - 150, column.bottom, column.right}));
  }
}

TEST_F(TextMaskTest, StylesChangeTheInk) {
  const LongRect stem = Ink({.text = "I", .size = 200});
  const PixelBufferRef hollow = Mask({.text = "I", .size = 200, .style = kFaceOutline});
  const LongRect rim = hollow->GetContentBounds(0);
  // At size 200 the rim is 200 / 30, rounded down, plus 1, which is 7 above and 7 below.
  EXPECT_EQ(rim.Height(), stem.Height() + 14);
  EXPECT_EQ(hollow->GetPixel({450, (rim.left + rim.right) / 2}), 0);
  // Three pixels into a rim of seven is well away from both smoothed edges.
  EXPECT_EQ(hollow->GetPixel({450, rim.left + 3}), 255);
  EXPECT_GT(Ink({.text = "I", .size = 200, .style = kFaceBold}).Width(), stem.Width());

  // The line is not broken where a tail crosses it.
  const LongRect line = Ink({.text = "   ", .size = 200, .style = kFaceUnderline});
  EXPECT_EQ(line.Height(), 7);
  const PixelBufferRef crossed = Mask({.text = "gjp", .size = 200, .style = kFaceUnderline});
  for (int32_t h = line.left; h < line.right; ++h) ASSERT_EQ(crossed->GetPixel({line.top + 3, h}), 255);
}

// Row 486 passes through the O, 14 pixels above its baseline. Without smoothing at most 0 and 255
// can occur there.
TEST_F(TextMaskTest, WithoutSmoothingThereAreNoShades) {
  for (const bool antiAlias : {false, true}) {
    const PixelBufferRef mask = Mask({.text = "O", .antiAlias = antiAlias});
    std::set<uint8_t> shades;
    for (int32_t h = mask->Bounds().left; h < mask->Bounds().right; ++h)
      shades.insert(mask->GetPixel({486, h}));
    EXPECT_EQ(shades.size() > 2, antiAlias);
  }
}

TEST_F(TextMaskTest, NoInkCancelsAndTooMuchIsCutAroundItsMiddle) {
  // Neither text yields an outline, so building the source already fails.
  for (const char* text : {"", " \r "}) {
    const std::optional<Failure> failure = Protect([&] { Mask({.text = text}); });
    EXPECT_TRUE(failure);
  }
  // Sixty letters of this size run wider than the largest image, and the cut keeps them centred on
  // 500.
  const TypeSettings wide = {.text = std::string(60, 'H'), .size = 1000, .alignment = TypeAlignment::kCentre};
  const LongRect bounds = NewTextMaskSource(wide, 1, kOrigin)->GetSourceBounds();
  EXPECT_EQ(bounds.Width(), 30000);
  EXPECT_NEAR(bounds.left, 500 - 15000, 2);
}

}  // namespace
