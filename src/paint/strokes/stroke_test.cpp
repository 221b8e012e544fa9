/*
 * Paints strokes on sheets in memory and checks the resulting pixels: the size and place of dabs,
 * the shape of curves and corners, opacity, fading and spraying. Most tests use Trace, which runs
 * a white stroke over a black 8-bit channel and returns it, so that a pixel's value tells how much
 * paint it got. The last test paints the same points in different portions with several painters
 * and wants equal bytes.
 */
#include "paint/strokes/stroke.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>
#include <numbers>

#include "document/testing/layered_documents.h"
#include "paint/strokes/coverage_painter.h"
#include "paint/strokes/smudge_painter.h"
#include "pixels/neighbourhood/blur.h"
#include "pixels/testing/test_pixels.h"

namespace {

// Several tiles each way.
constexpr LongRect kSheet = {0, 0, 400, 640};
constexpr ChannelValues kWhiteValues = {255, 255, 255};

// The live set shares its buffers with the caller's channels, so the paint can be read there
// afterwards; the state before is a clone that the paint doesn't reach.
StrokeCanvas CanvasOf(const ChannelSet& channels) {
  return {.live = channels, .before = channels.Clone(), .bounds = kSheet, .changed = [](const LongRect&) {}};
}

std::unique_ptr<TPainter> WhitePainter(const StrokeCanvas& canvas) {
  return NewCoveragePainter(canvas, BlendMode::kNormal, ColorSource(canvas, kWhiteValues));
}

// White on black.
PixelBufferRef Trace(const DabSettings& settings, const std::vector<PathPoint>& points) {
  ChannelSet sheet;
  sheet[0] = NewConstantPixelBuffer(kSheet, 8, 0);
  Stroke stroke(settings, WhitePainter(CanvasOf(sheet)), points.front());
  for (const PathPoint& point : points) stroke.MoveTo(point);
  stroke.Flush();
  return sheet[0];
}

// Gives count + 1 points, as the last repeats the first. They start at the right of the centre and
// go downwards from there.
std::vector<PathPoint> PointsOnCircle(RealPoint centre, double radius, int count) {
  std::vector<PathPoint> points;
  for (int i = 0; i <= count; ++i) {
    const double angle = 2 * std::numbers::pi * i / count;
    points.push_back({centre + RealPoint{std::sin(angle), std::cos(angle)} * radius});
  }
  return points;
}

TEST(StrokeTest, ADabIsAsWideAsItsBrush) {
  for (const TipShape shape : {TipShape::kHard, TipShape::kJagged, TipShape::kBlock}) {
    for (const int diameter : {1, 4, 12, 33, 200}) {
      const PixelBufferRef dab = Trace({.shape = shape, .diameter = diameter}, {{{200.5, 300.5}}});
      double across = 0;
      double down = 0;
      for (int i = -110; i <= 110; ++i) {
        // The sum along the middle row or column is the width in pixels, with edge pixels counting
        // by their share. The window of 221 pixels leaves room around the widest dab of 200.
        across += dab->GetPixel({200, 300 + i}) / 255.0;
        down += dab->GetPixel({200 + i, 300}) / 255.0;
      }
      EXPECT_NEAR(across, diameter, 0.5) << int(shape);
      EXPECT_NEAR(down, diameter, 0.5) << int(shape);
    }
  }
}

TEST(StrokeTest, SmallDabsLieOnQuarterPixels) {
  for (const RealPoint centre : {RealPoint{20.25, 30.75}, RealPoint{20.0, 30.5}}) {
    const PixelBufferRef dab = Trace({.shape = TipShape::kHard, .diameter = 4}, {{centre}});
    RealPoint moment;
    double weight = 0;
    for (int i = 0; i < 50 * 50; ++i) {
      const LongPoint pixel = {i / 50, i % 50};
      // The mean of the pixel centres, weighted by their values, is where the dab really lies.
      // Both centres are multiples of a quarter pixel, so placing them needs no rounding.
      moment += (ToRealPoint(pixel) + RealPoint{0.5, 0.5}) * dab->GetPixel(pixel);
      weight += dab->GetPixel(pixel);
    }
    EXPECT_LT(Length(moment * (1 / weight) - centre), 0.03);
  }
}

TEST(StrokeTest, AFastCurveIsRoundAndEvenAndEndsWithoutABlot) {
  // Straight lines between these points would miss the circle by five pixels.
  std::vector<PathPoint> points = PointsOnCircle({200, 300}, 150, 12);
  // Without the closing point the stroke ends 30 degrees short of its start, so its end can be
  // looked at by itself.
  points.pop_back();
  const PixelBufferRef ring = Trace({.diameter = 48}, points);
  const auto along = [&](double radius) {
    std::vector<int> values;
    for (const PathPoint& point : PointsOnCircle({200, 300}, radius, 360)) {
      values.push_back(ring->GetPixel(PixelAt(point.place)));
    }
    // The values are one degree apart, so 70 to 309 degrees count. The start, where the first
    // chord is a straight line, and the end at 330 stay out.
    return std::ranges::minmax(std::span(values).subspan(70, 240));
  };
  EXPECT_LE(along(150).max - along(150).min, 6);
  EXPECT_LE(along(162).max - along(162).min, 36) << "a pixel and a half on this slope";
  EXPECT_LE(ring->GetPixel(PixelAt(points.back().place)), along(150).max);
}

TEST(StrokeTest, ASharpTurnStaysACorner) {
  const PixelBufferRef corner =
      Trace({.shape = TipShape::kJagged}, {{{10.5, 10.5}}, {{10.5, 200.5}}, {{100.5, 200.5}}});
  // The turn of 90 degrees is over the limit for a curve, so nothing may swing outside the two
  // legs. The bottom and right bounds are exclusive: the last pixels are 100 and 200.
  EXPECT_EQ(corner->GetContentBounds(0), (LongRect{10, 10, 101, 201}));
}

TEST(StrokeTest, AZigzagHasNoHooksAndALoopOfFewPointsIsStillRound) {
  for (const int movesPerLeg : {1, 4}) {
    // It turns by 80 degrees.
    std::vector<PathPoint> points;
    for (int move = 0; move <= 4 * movesPerLeg; ++move) {
      // The row swings between two values as the legs add up: 0 gives 100.5, 1 gives 184.5 and 2
      // gives 100.5 again. Four moves per leg put straight points between the turns.
      const double legs = double(move) / movesPerLeg;
      points.push_back({{184.5 - 84 * std::abs(std::fmod(legs, 2) - 1), 20.5 + 100 * legs}});
    }
    EXPECT_EQ(Trace({.shape = TipShape::kJagged}, points)->GetContentBounds(0),
              (LongRect{100, 20, 185, 421}));
  }

  // Straight lines would pass eleven pixels further in.
  const PixelBufferRef loop =
      Trace({.shape = TipShape::kJagged, .diameter = 8}, PointsOnCircle({200, 300}, 150, 8));
  // Point 9 of 16 lies half-way between points 4 and 5 of the 8 that were painted, where a chord
  // would miss the circle most.
  EXPECT_EQ(loop->GetPixel(PixelAt(PointsOnCircle({200, 300}, 150, 16)[9].place)), 255);
}

TEST(StrokeTest, ItNeverPassesItsOpacityAlsoWhereItCrossesItself) {
  const PixelBufferRef cross = Trace({.shape = TipShape::kHard, .diameter = 32, .limit = 128},
                                     {{{100, 20}}, {{100, 200}}, {{20, 100}}, {{200, 100}}});
  // One pass covers this pixel, while the path crosses itself at the next one. Both must end at
  // the limit.
  EXPECT_EQ(cross->GetPixel({100, 40}), 128);
  EXPECT_EQ(cross->GetPixel({100, 100}), 128);
}

TEST(StrokeTest, ItFadesOverItsSteps) {
  const PixelBufferRef line =
      Trace({.shape = TipShape::kJagged, .diameter = 8, .fadeSteps = 100}, {{{50, 100}}, {{50, 500}}});
  // The numbers answer to 100 steps of 2 pixels from 100 on: the paint runs out near 300, and half
  // the brush brings the edge to 304.
  EXPECT_NEAR(line->GetPixel({50, 204}), 128, 3);
  EXPECT_NEAR(line->GetContentBounds(0).right, 304, 2);
}

TEST(StrokeTest, ASprayAtRestGoesByTheTimeAndNotByTheEvents) {
  const auto spray = [](platform::Ticks step, platform::Ticks until) {
    ChannelSet sheet;
    sheet[0] = NewConstantPixelBuffer(kSheet, 8, 0);
    Stroke stroke({.diameter = 20, .flow = 16, .spraysAtRest = true}, WhitePainter(CanvasOf(sheet)),
                  {{50.5, 50.5}});
    for (platform::Ticks time = step; time <= until; time += step) stroke.MoveTo({{50.5, 50.5}}, time);
    stroke.Flush();
    return sheet[0];
  };
  EXPECT_TRUE(AreChannelsEqual(spray(1, 30), spray(30, 30)));
  // A dab of flow 16 leaves 1 - 16/255 of the black. After the 11 dabs expected here about 0.49 of
  // it is left, so the value should be near 130.
  EXPECT_NEAR(spray(1, 30)->GetPixel({50, 50}), 255 * (1 - std::pow(1 - 16 / 255.0, 11)), 5);
}

TEST(StrokeTest, TheBytesDoNotDependOnHowThePointsAreSpreadOverEvents) {
  const std::vector<PainterFactory> painters = {
      WhitePainter,
      [](const StrokeCanvas& canvas) {
        return NewMixingPainter(canvas, BlendMode::kMultiply,
                                [](const Dab& dab) { return ChannelValues{dab.backgroundShare}; });
      },
      [](const StrokeCanvas& canvas) {
        return NewCoveragePainter(
            canvas, BlendMode::kRevert,
            FilteredSource(canvas, FixedSource(canvas.before), GaussianKernel({kFixedOne})));
      },
      [](const StrokeCanvas& canvas) {
        return NewSmudgePainter(canvas, {BlendMode::kRevert, 72, FixedSource(canvas.live)});
      },
  };
  // Noise on the left, and tiles with nothing in them on the right.
  ChannelSet layer = ChannelSet::Allocate(ChannelMaskOfFirst(3) | ChannelMaskBit(kTransparencySlot), kSheet);
  for (const int slot : SlotsInMask(layer.PresenceMask())) {
    layer[slot] = NewBufferOf(kSheet, Noise(slot));
    layer[slot]->FillRect({0, 300, 400, 640}, 0);
  }
  const auto paint = [&](const PainterFactory& painter, const std::vector<PathPoint>& points,
                         size_t perEvent) {
    // Each run gets a fresh clone, so that all start from the same pixels and the layer stays as
    // the reference.
    const StrokeCanvas canvas = CanvasOf(layer.Clone());
    Stroke stroke({.diameter = 72, .flow = 150, .fadeSteps = 90, .fadeTarget = FadeTarget::kBackground},
                  painter(canvas), points.front());
    for (size_t i = 1; i < points.size(); ++i) {
      stroke.MoveTo(points[i]);
      if (i % perEvent == 0) stroke.Flush();
    }
    stroke.Flush();
    return canvas.live;
  };
  const auto line = [](int pieces) {
    std::vector<PathPoint> points;
    for (int i = 0; i <= pieces; ++i)
      points.push_back({RealPoint{30.5, 20.5} + RealPoint{336, 588} * i * (1.0 / pieces)});
    return points;
  };
  const std::vector<PathPoint> curve = PointsOnCircle({200, 300}, 190, 25);
  for (const PainterFactory& painter : painters) {
    SCOPED_TRACE(&painter - painters.data());
    const ChannelSet oneByOne = paint(painter, curve, 1);
    // Guards against a painter that does nothing, for which the comparisons below would hold as
    // well.
    EXPECT_FALSE(AreChannelsEqual(oneByOne, layer));
    // The curve has 26 points, so with 100 per event there is only the Flush at the end.
    EXPECT_TRUE(AreChannelsEqual(oneByOne, paint(painter, curve, 100)));
    // One long move against 21 short ones on the same line, flushed after every second one.
    EXPECT_TRUE(AreChannelsEqual(paint(painter, line(1), 1), paint(painter, line(21), 2)));
  }
}

}  // namespace
