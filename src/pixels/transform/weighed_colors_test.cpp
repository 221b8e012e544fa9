/*
 * Compares two ways to the same view: colours and coverage transformed apart and then laid on
 * paper, and the finished picture transformed with the paper already in it. The picture is
 * computed from the distance to its middle, and each case in the list scales, turns or distorts
 * it. For each paper the largest difference over all pixels decides.
 */
#include "pixels/transform/weighed_colors.h"

#include <gtest/gtest.h>

#include <cmath>
#include <string>
#include <vector>

#include "pixels/testing/test_pixels.h"
#include "pixels/transform/perspective.h"
#include "pixels/transform/resample.h"
#include "pixels/transform/rotate.h"

namespace {

constexpr LongRect kPicture = {0, 0, 120, 120};

double DistanceFromMiddle(LongPoint at) {
  // The middle of 120 pixels numbered from 0 lies between 59 and 60.
  return std::hypot(at.v - 59.5, at.h - 59.5);
}

// A light disc with a soft dark shadow, on nothing. What is hidden is white.
uint8_t Color(LongPoint at) {
  return DistanceFromMiddle(at) < 35 ? 200 : DistanceFromMiddle(at) < 50 ? 50 : 255;
}
uint8_t Coverage(LongPoint at) {
  // 230 out to a distance of 35, then falling evenly to 0 at 50; a distance of 42.5 gives 115. It
  // never reaches 255, so TransformWeighed cannot take its shortcut for full coverage.
  return static_cast<uint8_t>(std::lround(230 * std::clamp((50 - DistanceFromMiddle(at)) / 15, 0.0, 1.0)));
}

double Over(int paper, int color, int coverage) {
  return paper + (color - paper) * coverage / 255.0;
}

struct Case {
  std::string name;
  LongRect bounds;
  std::function<void(const TPixelBuffer& from, TPixelBuffer& to, std::optional<uint8_t> fill)> transform;
};

std::vector<Case> Cases() {
  constexpr auto kCubic = Interpolation::kCubic;
  std::vector<Case> cases;
  for (const int percent : {5, 30, 47, 80, 150, 400}) {
    // Cut to whole pixels: 47 percent of 120 is 56.4 and gives 56.
    const int32_t side = kPicture.Height() * percent / 100;
    // The captures are copies, as the function runs after the locals here are gone.
    cases.push_back({std::to_string(percent) + " %", LongRect::OfSize({side, side}),
                     [=](const TPixelBuffer& from, TPixelBuffer& to, std::optional<uint8_t>) {
                       ResampleChannel(from, to, from.Bounds(), to.Bounds(), kCubic);
                     }});
  }
  const Angle angle = 1200;
  cases.push_back({"turned", LongRect::OfSize(RotatedSize(kPicture.Size(), angle)),
                   [=](const TPixelBuffer& from, TPixelBuffer& to, std::optional<uint8_t> fill) {
                     RotateChannel(from, to, angle, {kCubic, fill});
                   }});
  const Quad quad = {{{10, 5}, {0, 115}, {119, 110}, {100, 0}}};
  cases.push_back({"distorted",
                   {0, 0, 119, 115},
                   [=](const TPixelBuffer& from, TPixelBuffer& to, std::optional<uint8_t> fill) {
                     MapChannelToQuad(from, to, quad, {kCubic, fill});
                   }});
  return cases;
}

// It must not matter whether a picture is laid on paper before or after it is transformed.
TEST(WeighedColors, LookTheSameOnAnyPaper) {
  const PixelBufferRef colors = NewBufferOf(kPicture, Color);
  const PixelBufferRef coverage = NewBufferOf(kPicture, Coverage);
  for (const Case& c : Cases()) {
    const PixelBufferRef newColors = NewPixelBuffer(c.bounds);
    const PixelBufferRef newCoverage = NewPixelBuffer(c.bounds);
    // Colours get no fill, since a ChannelTransform has to repeat the outermost pixels; coverage
    // gets 0, and the finished picture gets the paper itself.
    TransformWeighed(*colors, coverage, *newColors, [&](const TPixelBuffer& from, TPixelBuffer& to) {
      c.transform(from, to, std::nullopt);
    });
    c.transform(*coverage, *newCoverage, 0);

    for (const uint8_t paper : {0, 128, 255}) {
      const PixelBufferRef expected = NewPixelBuffer(c.bounds);
      const PixelRule onPaper = [=](LongPoint at) {
        return static_cast<uint8_t>(std::lround(Over(paper, Color(at), Coverage(at))));
      };
      c.transform(*NewBufferOf(kPicture, onPaper), *expected, paper);
      double largest = 0;
      for (LongPoint at = c.bounds.TopLeft(); at.v < c.bounds.bottom; ++at.v) {
        for (at.h = c.bounds.left; at.h < c.bounds.right; ++at.h) {
          const double seen = Over(paper, newColors->GetPixel(at), newCoverage->GetPixel(at));
          largest = std::max(largest, std::abs(seen - expected->GetPixel(at)));
        }
      }
      // Three levels of 255 leave room for the rounding of colours, coverage and result to bytes.
      EXPECT_LE(largest, 3) << c.name << " on " << int{paper};
    }
  }
}

}  // namespace
