/*
 * Runs the lasso over a noisy disc drawn by a function, without any document. Points are given as
 * an angle and a distance from the rim, and outlines are judged by how far they stray from it. The
 * cases cover a shaking hand in small and large windows, the limits of the corridor, and the
 * removal of anchors after following and after drawing by hand.
 */
#include "tools/edge_lasso/edge_select.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace {

constexpr double kDiscRadius = 110;
constexpr LongPoint kDiscCentre = {150, 150};

// Negative inside the disc, positive outside.
double DistanceFromRim(LongPoint point) {
  return std::hypot(point.v - kDiscCentre.v, point.h - kDiscCentre.h) - kDiscRadius;
}

// Angles start at the right and grow downwards: 0 gives (150, 260) and 90 gives (260, 150).
LongPoint NearRim(double degrees, double off = 0) {
  const double angle = degrees * std::numbers::pi / 180;
  return kDiscCentre + LongPoint{int32_t(std::lround((kDiscRadius + off) * std::sin(angle))),
                                 int32_t(std::lround((kDiscRadius + off) * std::cos(angle)))};
}

// A disc that only the second channel shows, with noise in both.
EdgeImage NoisyDisc() {
  return {{300, 300}, 2, [](const LongRect& area, std::span<const Plane> channels) {
            for (LongPoint at = area.TopLeft(); at.v < area.bottom; ++at.v) {
              for (at.h = area.left; at.h < area.right; ++at.h) {
                for (int channel = 0; channel < 2; ++channel) {
                  // The noise depends on position and channel alone, so a pixel looks the same in
                  // whichever window it is loaded.
                  uint32_t hash = uint32_t(at.v * 301 + at.h + channel * 77) * 2654435761u;
                  hash = (hash ^ hash >> 15) * 2246822519u;
                  const int level = channel == 1 && DistanceFromRim(at) < 0 ? 160 : 90;
                  // The noise adds 0 to 15. The second channel thus has 160 to 175 inside and 90
                  // to 105 outside, a jump of at least 55.
                  channels[size_t(channel)][at - area.TopLeft()] = uint8_t(level + int(hash >> 28));
                }
              }
            }
          }};
}

void ExpectOutlineOnRim(const EdgeSelect& lasso) {
  const std::vector<LongPoint> outline = lasso.Outline();
  for (size_t at = 0; at < outline.size(); ++at) {
    ASSERT_LE(std::abs(DistanceFromRim(outline[at])), 2) << "at point " << at;
    // The first point is compared with itself, which gives a step of zero.
    const LongPoint step = outline[at] - outline[at ? at - 1 : 0];
    ASSERT_LE(std::max(std::abs(step.v), std::abs(step.h)), 1) << "a gap at point " << at;
  }
}

TEST(EdgeSelect, StaysOnTheEdgeUnderAShakyHand) {
  // In the small window the mouse leaves it again and again.
  for (const auto& [windowSize, followEvery] : {std::pair{512, 1}, {64, 1}, {64, 25}, {512, 3}}) {
    SCOPED_TRACE(testing::Message() << windowSize << ", " << followEvery);
    EdgeSelect lasso(NoisyDisc(), {.windowSize = windowSize});
    lasso.AddAnchor(NearRim(0));
    for (int move = 1; move < 175; ++move) {
      const LongPoint hand = NearRim(2 * move, 6 * std::sin(move / 3.0));
      // Unfollowed points still widen the corridor. With 25, the last followed move is 150, and
      // Finish has to catch up on 24 more.
      move % followEvery == 0 ? lasso.MoveTo(hand) : lasso.AddTrailPoint(hand);
    }
    lasso.Finish(NearRim(350), EdgeSelect::Closing::kAlongEdges);
    ExpectOutlineOnRim(lasso);
    EXPECT_EQ(lasso.Outline().back(), lasso.Outline().front());
    // A closed ring of this radius, with diagonal steps, has about 622 pixels, so the outline must
    // go all the way round.
    EXPECT_GT(lasso.Outline().size(), 600u);
    // Two anchors come from the calls; any more the lasso placed by itself.
    EXPECT_GT(lasso.Anchors().size(), 2u);
  }
}

TEST(EdgeSelect, KeepsToTheCorridorThoughTheEdgeIsCheaper) {
  EdgeSelect lasso(NoisyDisc(), {.brushWidth = 4});
  lasso.AddAnchor(NearRim(-45));
  lasso.MoveTo(NearRim(45));
  // The straight line runs down column 228, while the rim bulges out to 260. Six pixels allow for
  // the corridor's 4 and the 2 by which the first anchor may snap.
  for (const LongPoint point : lasso.Outline()) ASSERT_LE(std::abs(point.h - NearRim(45).h), 6);
}

TEST(EdgeSelect, WithoutItsLastAnchorTheOutlineFollowsTheWholeTrail) {
  EdgeSelect lasso(NoisyDisc(), {});
  lasso.AddAnchor(NearRim(0));
  const auto follow = [&](int from, int to) {
    for (int degrees = from; degrees <= to; ++degrees) lasso.MoveTo(NearRim(degrees));
  };
  follow(1, 30);
  // Snapping moves it by two pixels at most, so this anchor pulls the outline well off the rim.
  lasso.AddAnchor(NearRim(30, 25));
  follow(31, 60);
  while (lasso.Anchors().size() > 1) lasso.RemoveLastAnchor();
  ExpectOutlineOnRim(lasso);
  // The mouse's own point is not snapped, so the end is exact.
  EXPECT_EQ(lasso.Outline().back(), NearRim(60));
}

TEST(EdgeSelect, WhatIsDrawnByHandStaysAndGoesWithItsAnchor) {
  EdgeSelect lasso(NoisyDisc(), {});
  lasso.AddAnchor(NearRim(0));
  lasso.AddDragPoint({-40, 900});
  lasso.AddAnchor(NearRim(90));
  const std::vector<LongPoint> anchors = lasso.Anchors();
  // The corner is pinned to 2 and 297, and no pixels are filled in between corners.
  EXPECT_EQ(lasso.Outline(), (std::vector<LongPoint>{anchors[0], {2, 297}, anchors[1]}));

  lasso.RemoveLastAnchor();
  EXPECT_EQ(lasso.Anchors(), std::vector{anchors[0]});
  EXPECT_GT(lasso.Outline().size(), 100u) << "along edges";
  lasso.RemoveLastAnchor();
  EXPECT_FALSE(lasso.HasAnchor());
}

}  // namespace
