/*
 * Paints artificial scans from a function of place and colour plane, and checks the corners found
 * against the known position of the print, or that none are found.
 */
#include "filters/scans/photo_edges.h"

#include <gtest/gtest.h>

#include "filters/testing/filtered.h"

namespace {

std::optional<PrintCorners> EdgesIn(LongPoint size, auto levelAt) {
  const FilterTarget scan = TargetOf(size, levelAt);
  std::optional<SceneSample> sample;
  return FindPhotoEdges(scan.SceneAt(1, sample));
}

TEST(FindPhotoEdges, FindsAPrintThatLiesAskewAmongDust) {
  // A light lid with a print turned clockwise, and a dark one with it turned the other way.
  for (const auto& scan : {std::pair{248, 7.3}, {18, -12.0}}) {
    const Place centre = {110, 90}, turn = std::polar(1.0, RadiansOf(scan.second));
    const auto corners = EdgesIn({200, 240}, [&](LongPoint at, int plane) {
      // Dividing by the turn brings the pixel into the print's own axes, where it spans 140 by
      // 100.
      const Place onPrint = (PlaceOf(at) - centre) / turn;
      if (std::abs(onPrint.real()) < 70 && std::abs(onPrint.imag()) < 50) return 90 + 20 * plane + at.h / 8;
      // Specks of 2 by 2 pixels on a lid that brightens slightly to the right.
      return at.v % 40 < 2 && at.h % 50 < 2 ? 128 : scan.first + at.h / 60;
    });
    ASSERT_TRUE(corners);
    // Two pixels inside the half sizes of 70 and 50.
    const PrintCorners wanted = {Place(-68, -48), {68, -48}, {68, 48}, {-68, 48}};
    for (size_t corner = 0; corner < wanted.size(); ++corner)
      EXPECT_LT(std::abs((*corners)[corner] - centre - wanted[corner] * turn), 1.5) << corner;
  }
}

TEST(FindPhotoEdges, FindsNoneOnEmptyGlassOrInAPhoto) {
  EXPECT_FALSE(EdgesIn({60, 80}, [](LongPoint, int) { return 250; }));
  // One row leaves no room within the margins.
  EXPECT_FALSE(EdgesIn({1, 80}, [](LongPoint, int) { return 250; }));
  EXPECT_FALSE(EdgesIn({60, 80}, [](LongPoint at, int) { return at.v * at.h % 256; }));
}

}  // namespace
