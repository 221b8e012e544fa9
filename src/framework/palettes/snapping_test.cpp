/*
 * Checks the snapping geometry with exact numbers: single snaps, a whole drag, and the placing of
 * new palettes. One test covers thumbnail sizes. Coordinates are vertical first, so a size of {80,
 * 100} is 80 high.
 */
#include "framework/palettes/snapping.h"

#include <gtest/gtest.h>

#include "framework/palettes/thumbnail_size.h"

namespace {

const SnapSurroundings kOnePalette = {{0, 0, 600, 1000}, {{200, 300, 300, 500}}};

// In the first case the bottom is at 295 and moves by 5 to 300, although the top is near too. At
// 518 the side would need -17, just over the limit of 16.
TEST(Snapping, FindsTheNearEdges) {
  const struct {
    const char* what;
    LongPoint topLeft;
    std::optional<Snap> snap;
  } cases[] = {
      {"right of it, bottoms first", {215, 510}, Snap{{5, -9}}},
      {"left of it, only the tops near", {190, 190}, Snap{{10, 9}}},
      {"beside it, neither near", {260, 505}, Snap{{0, -4}}},
      {"below it", {310, 305}, Snap{{-9, -5}}},
      {"just too far", {215, 518}, std::nullopt},
      {"a corner of the work area", {18, 890}, Snap{{-16, 8}, 3}},
      {"one edge of it", {400, 10}, Snap{{0, -8}, 3}},
  };
  for (const auto& [what, topLeft, snap] : cases) {
    EXPECT_EQ(ComputeSnap(LongRect::At(topLeft, {80, 100}), kOnePalette), snap) << what;
  }
}

TEST(Snapping, TakesHoldLateAndLetsGoLate) {
  SnappingDrag drag(LongRect::At({200, 600}, {100, 100}), {200, 600}, kOnePalette);
  // The snapped left is 501. At 511 it is 10 away, too far to take hold; 505 takes hold, 515 is
  // held at 14, and 520 lets go. Back at 511 it is free again.
  for (const auto& [pointer, left] : {std::pair{511, 511}, {505, 501}, {515, 501}, {520, 520}, {511, 511}}) {
    EXPECT_EQ(drag.Follow({200, pointer}).left, left) << pointer;
  }
  EXPECT_EQ(drag.ThrowToward({300, 700}).right, 998);
}

TEST(Snapping, NewPalettesFillASideAndLeaveTheMiddleToPhotos) {
  SnapSurroundings around{{0, 0, 600, 1366}, {}};
  // The third doesn't fit below the second, so it starts a new column at 1118 - 8 - 240 = 870.
  for (const LongPoint expected : {LongPoint{8, 1118}, {266, 1118}, {8, 870}}) {
    around.palettes.push_back(FindFreePlace({250, 240}, PaletteCorner::kTopRight, around));
    EXPECT_EQ(around.palettes.back().TopLeft(), expected);
  }
  around.palettes.push_back(FindFreePlace({400, 70}, PaletteCorner::kTopLeft, around));
  around.palettes.push_back({100, 400, 200, 600});  // afloat
  EXPECT_EQ(AreaBetweenPalettes(around), (LongRect{0, 78, 600, 870}));
}

TEST(ThumbnailSize, KeepsProportionsAndNeverVanishes) {
  EXPECT_EQ(ThumbnailSize(ThumbnailKind::kMedium, {50, 100}), (LongPoint{27, 54}));
  // The short side would scale to a fraction of a pixel, but has to stay 1.
  EXPECT_EQ(ThumbnailSize(ThumbnailKind::kSmall, {30000, 1}), (LongPoint{30, 1}));
}

}  // namespace
