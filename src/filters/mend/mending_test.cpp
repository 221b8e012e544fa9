/*
 * Runs corrections and mending filters on small made-up images and checks single levels of the
 * outcome. Each test paints its image with a function of place and channel, hands it to Filtered
 * with or without values, then reads back levels or the note. The bounds leave room for rounding
 * and tuning, except where pixels must stay just as they were.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "codes/color/adjustments.h"
#include "codes/filters.h"
#include "color/adjustments/adjustments.h"
#include "filters/testing/filtered.h"

extern const Filter kDustFilter, kLightAndShadeFilter, kReduceNoiseFilter, kRemoveRedEyeFilter;

namespace {

// Grey stripes from black at the left to white at the right, seen through these gains.
FilterTarget Stripes(std::array<double, 3> gains, std::array<int, 3> black = {}) {
  // Sixteen stripes, four pixels wide and 17 levels apart, so a gain of 1 runs from 0 to 255.
  // `black` is added to all of them.
  return TargetOf({20, 64},
                  [=](LongPoint at, int plane) { return black[plane] + at.h / 4 * 17 * gains[plane]; });
}

// Red against blue alone, which is where the casts here show most.
int TintAt(const Filtered& photo, LongPoint at) {
  return std::abs(photo.Level(at, 0) - photo.Level(at, 2));
}

TEST(AutomaticCorrection, MendsAFadedPrintAndLeavesAGoodOrBlankOne) {
  // White has faded to about 225, 209 and 190, and black has risen to the second list.
  const Filtered faded(Stripes({0.64, 0.63, 0.59}, {62, 48, 40}), kAutomaticCorrection);
  for (int plane = 0; plane < 3; ++plane) {
    EXPECT_LE(faded.Level({0, 0}, plane), 3);
    EXPECT_GE(faded.Level({0, 63}, plane), 225);
  }
  // The middle stripe starts with red about 29 above blue, so at least half of the tint must go.
  EXPECT_LE(TintAt(faded, {0, 32}), 14);

  const Filtered good(Stripes({1, 1, 1}), kAutomaticCorrection);
  // This one already fills the whole range, so no level may move.
  for (int h = 0; h < 64; ++h) EXPECT_EQ(good.Level({0, h}, 1), h / 4 * 17);
  // A single tone has no range to stretch and must be left alone.
  EXPECT_EQ(Filtered(Stripes({0, 0, 0}, {90, 90, 90}), kAutomaticCorrection).Level({0, 0}, 0), 90);
}

TEST(AutomaticCorrection, TakesTheLightFromTheScanAndNotFromItsDust) {
  const auto mended = [](bool isDusty) {
    const FilterTarget scan = TargetOf({200, 256}, [=](LongPoint at, int plane) {
      // Specks of 3 by 3 in every 20 by 20 cover about 2 percent. At 245 they are brighter than
      // the lightest stripe, whose red is 212, so they could pass for the white of the scan.
      const bool isSpeck = isDusty && at.v % 20 < 3 && at.h % 20 < 3;
      return isSpeck ? 245 : int(at.h / 32 * 32 * std::array{0.95, 0.8, 0.55}[plane]);
    });
    return Filtered(scan, kAutomaticCorrection);
  };
  const Filtered dusty = mended(true), clean = mended(false);
  // The place compared lies between the specks, so any difference comes from the correction
  // itself.
  for (int plane = 0; plane < 3; ++plane)
    EXPECT_NEAR(dusty.Level({10, 200}, plane), clean.Level({10, 200}, plane), 3);
}

TEST(RemoveColorCast, FindsACastOrTakesItFromAClick) {
  const FilterTarget yellow = Stripes({0.9, 0.82, 0.63});
  EXPECT_LE(TintAt({yellow, kRemoveColorCast}, {0, 32}), 4);
  // An amount of 0 must keep the tint, which is about 37 in this stripe.
  EXPECT_GE(TintAt({yellow, kRemoveColorCast, Values{{0}}}, {0, 32}), 36);

  // One even colour gives no hint whether it is a cast or paint, so only the click can settle it.
  const FilterTarget wall = Stripes({0, 0, 0}, {150, 130, 100});
  EXPECT_EQ(Filtered(wall, kRemoveColorCast).note, kTextNoCastFound);
  EXPECT_LE(TintAt({wall, kRemoveColorCast, Values{{100}, LongPoint{0, 63}}}, {9, 9}), 1);
}

TEST(LightAndShade, LiftsTheShadeWithoutAHalo) {
  // Long sides, so that a halo has room to show and the ends are far from the edge.
  const FilterTarget step = TargetOf({20, 1500}, [](LongPoint at, int) { return at.h < 750 ? 40 : 220; });
  const Filtered lit(step, kLightAndShadeFilter, Values{{70, 20}});
  EXPECT_GT(lit.Level({10, 0}, 1), 75);
  EXPECT_LT(lit.Level({10, 1499}, 1), 220);
  // Every pixel is held against the far end of its own side, up to the last two before the edge,
  // where a halo would be strongest.
  for (int h = 0; h < 748; ++h) {
    EXPECT_NEAR(lit.Level({10, h}, 1), lit.Level({10, 0}, 1), 4);
    EXPECT_NEAR(lit.Level({10, 1499 - h}, 1), lit.Level({10, 1499}, 1), 4);
  }
}

TEST(HueAndSaturation, GrowsWithoutARingAroundWhatIsBright) {
  constexpr int kSteps = 220;
  const auto brightening = [](LongPoint at, int plane) {
    // Red is full at step 155, while green and blue still grow. From there the source itself loses
    // colour, so the check below ends at that step.
    return std::min(int((100 + at.h) * std::array{1.0, 0.6, 0.3}[plane]), 255);
  };
  const Filtered strong(TargetOf({1, kSteps}, brightening), kHueAndSaturation, Values{{0, 30, 0}});
  const auto strength = [&](int h) { return strong.Level({0, h}, 0) - strong.Level({0, h}, 2); };
  EXPECT_GT(strength(0), 80) << "it was 70";
  // Compares with the strongest colour so far: a dip of more than 3 levels would show as a ring.
  for (int h = 1, most = 0; h <= 155; ++h) {
    most = std::max(most, strength(h));
    EXPECT_GE(strength(h), most - 3) << h;
  }
}

TEST(DustAndScratches, AsItStartsItTellsASpeckFromGrass) {
  constexpr int kLawn = 300;
  const auto grassAt = [](LongPoint at) {
    // Scrambles the place into a level from 90 to 189, the same on every call, so that the result
    // can be compared with it later.
    return 90 + int(uint32_t(at.v * 7919 + at.h * 104729) * 2654435761U >> 16) % 100;
  };
  // A speck of 245 on an even 120 at the left, grass at the right. No values are given, so the
  // filter works with those it starts with.
  const Filtered clean(TargetOf({200, 1800},
                                [=](LongPoint at, int) {
                                  if (at.h >= kLawn) return grassAt(at);
                                  return LongRect{100, 100, 103, 103}.ContainsPoint(at) ? 245 : 120;
                                }),
                       kDustFilter);
  EXPECT_EQ(clean.Level({101, 101}, 1), 120);
  int changed = 0;
  // Tries one row of 1460 pixels, 20 away from both ends of the lawn. Fewer than 15 changed means
  // about 1 percent.
  for (LongPoint at = {100, kLawn + 20}; at.h < 1780; ++at.h) changed += clean.Level(at, 1) != grassAt(at);
  EXPECT_LT(changed, 15);
}

TEST(ReduceNoise, KeepsColoursOfTheSameLightApart) {
  // Both have a luminosity of about 122.7 with the weights 0.299, 0.587 and 0.114, so a filter
  // that looks at light alone would see no edge.
  constexpr std::array<int, 3> kOrange = {230, 90, 10}, kGreen = {110, 150, 15};
  const Filtered calm(
      TargetOf({40, 40}, [=](LongPoint at, int plane) { return (at.h < 20 ? kOrange : kGreen)[plane]; }),
      kReduceNoiseFilter);
  for (int plane = 0; plane < 3; ++plane) {
    // Both columns lie close to the border at 20, where the colours would mix first.
    EXPECT_NEAR(calm.Level({20, 18}, plane), kOrange[plane], 5);
    EXPECT_NEAR(calm.Level({20, 21}, plane), kGreen[plane], 5);
  }
}

using FaceColor = std::array<int, 3>;
constexpr FaceColor kSkin = {225, 170, 140}, kLips = {190, 95, 100};

FilterTarget FaceWithPupils(FaceColor pupil) {
  return TargetOf({100, 120}, [=](LongPoint at, int plane) {
    // Folds the face about column 60, so one formula draws both eyes, centred at columns 30 and 90
    // of row 30.
    const double distance = std::hypot(at.v - 30, std::abs(at.h - 60) - 30);
    // From the middle outwards: a glint, the pupil, then a grey iris.
    if (distance < 10) return distance < 1.5 ? 250 : distance < 5 ? pupil[plane] : 90;
    // The mouth is an ellipse that reaches 27 pixels to each side and 9 up and down.
    return (std::hypot(at.v - 80, (at.h - 60) / 3.0) < 9 ? kLips : kSkin)[plane];
  });
}

TEST(RemoveRedEye, MendsBothPupilsAndNothingElse) {
  const Filtered mended(FaceWithPupils({215, 35, 40}), kRemoveRedEyeFilter);
  // An empty note means that the filter found something to mend.
  EXPECT_EQ(mended.note, ListItem());
  for (const int h : {30, 90}) {
    // Three pixels from the centre lies the pupil, at the centre the glint, which must stay
    // bright, and 11 away the skin.
    EXPECT_LE(mended.Level({33, h}, 0), 40);
    EXPECT_GE(mended.Level({30, h}, 0), 245);
    EXPECT_EQ(mended.Level({41, h}, 0), kSkin[0]);
  }
  // Lips are reddish too, but no pupils.
  EXPECT_EQ(mended.Level({80, 60}, 0), kLips[0]);
  // Dark pupils need no mending, and the note has to say so.
  EXPECT_EQ(Filtered(FaceWithPupils({20, 20, 20}), kRemoveRedEyeFilter).note, kTextNoRedEye);
}

TEST(RemoveRedEye, LeavesARedBallAlone) {
  const FilterTarget ball = TargetOf({160, 160}, [](LongPoint at, int plane) {
    // The same red as the pupils above, but 40 pixels in radius and on green, so colour alone
    // mustn't decide.
    return (std::hypot(at.v - 80, at.h - 80) < 40 ? FaceColor{215, 35, 40} : FaceColor{70, 120, 50})[plane];
  });
  EXPECT_EQ(Filtered(ball, kRemoveRedEyeFilter).Level({80, 80}, 0), 215);
}

}  // namespace
