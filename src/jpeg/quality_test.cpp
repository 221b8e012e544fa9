/*
 * Pins the quantiser tables to known numbers and checks that a quality index can be read back from
 * a finished file. One test looks up single entries of QuantisersFor; the other encodes a picture,
 * reads its header and asks QualityMatching for the index.
 */
#include "jpeg/quality.h"

#include <gtest/gtest.h>

#include "jpeg/testing/picture.h"
#include "jpeg/testing/reference_tools.h"

namespace jpeg {
namespace {

TEST(Quality, ScalesTheRightBaseTable) {
  using enum TableKind;
  const struct {
    int quality;
    TableKind kind;
    int columns, position;
    int deadZone, written;
  } cases[] = {
      {2, kLuminance, 640, 60, 52, 12},  {3, kLuminance, 1299, 3, 7, 7},   {3, kLuminance, 1300, 3, 11, 11},
      {3, kChroma, 640, 6, 39, 34},      {3, kChroma, 1300, 6, 57, 34},    {2, kChroma, 640, 6, 11, 11},
      {-2, kLuminance, 640, 0, 20, 20},  {-2, kChroma, 640, 6, 53, 34},    {-2, kLuminance, 640, 63, 93, 12},
      {-1, kLuminance, 640, 63, 90, 12}, {0, kLuminance, 640, 63, 85, 12}, {8, kLuminance, 640, 0, 1, 1}};
  for (const auto& [quality, kind, columns, position, deadZone, written] : cases) {
    SCOPED_TRACE(testing::Message() << "quality " << quality << ", position " << position);
    const Quantisers quantisers = QuantisersFor(quality, kind, columns, 480);
    EXPECT_EQ(quantisers.deadZone[position], deadZone);
    EXPECT_EQ(quantisers.written[position], written);
  }
}

TEST(Quality, FollowsTheTablesOfAFile) {
  const Picture photo = MakePhoto(1300, 8);
  for (int quality = kLowestQuality; quality <= kHighestQuality; ++quality) {
    EXPECT_EQ(QualityMatching(ReadHeader(Encode(photo, {.quality = quality}))), quality);
  }
  const struct {
    const char* options;
    // With -sample 1x1 the colours keep full resolution, so 60 yields index 3 while 65 with halved
    // colours yields 2.
    int quality;
  } cases[] = {{"-quality 30", -2},
               {"-quality 65", 2},
               {"-quality 60 -sample 1x1", 3},
               {"-quality 92", 7},
               {"-quality 100", 8}};
  for (const auto& [options, quality] : cases) {
    EXPECT_EQ(QualityMatching(ReadHeader(Cjpeg(photo, options))), quality) << options;
  }
}

}  // namespace
}  // namespace jpeg
