/*
 * Checks the geometry of crop frames and the arithmetic and storage of crop options. The frame
 * tests sweep angles and corners; the option tests compare a table of settings with the expected
 * output and read back a shortened record. Points and sizes are written height first.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "foundation/preferences/field_exchange.h"
#include "testing/printers.h"
#include "tools/crop/crop_frame.h"
#include "tools/crop/crop_options.h"

namespace {

TEST(CropFrameTest, ItStaysInThePhotoHoweverItIsTurned) {
  const LongRect photo = {0, 0, 101, 150};
  // The sweep goes well past a quarter of pi either way, so Inside also has to bring the angle
  // back into that range.
  for (double angle = -1.5; angle < 1.5; angle += 0.01) {
    const CropFrame frame = CropFrame{{101, 150}, angle, {0, 200}}.Inside(photo);
    EXPECT_TRUE(photo.ContainsRect(QuadBounds(frame.Corners()))) << angle;
    EXPECT_LE(std::abs(frame.angle), std::numbers::pi / 4);
    EXPECT_GT(frame.size.h, 80);
  }
}

TEST(CropFrameTest, AResizeKeepsTheOppositeCornerAndTheRatio) {
  for (int corner = 0; corner < 4; ++corner) {
    const CropFrame before = CropFrame{{40, 80}, 0.3, {100, 100}}.Inside({0, 0, 300, 300});
    const CropFrame after = before.Resized(corner, {7, -13}, 2);
    const int opposite = CornerAfter(corner, 2);
    // Corners are whole pixels, so two that nearly agree may round one apart in both directions, a
    // distance of about 1.41.
    EXPECT_LT(Length(ToRealPoint(after.Corners()[opposite] - before.Corners()[opposite])), 1.5);
    // Without this, a Resized that did nothing would pass.
    EXPECT_NE(after.size, before.size);
    EXPECT_DOUBLE_EQ(after.size.h, 2 * after.size.v);
  }
}

TEST(CropOptionsTest, WhatIsNotGivenFollowsFromTheFrame) {
  const auto pixels = [](int count) { return CropLength{IntToFixed(count)}; };
  const auto inches = [](int count) { return CropLength{IntToFixed(count), CropLength::kPixels + 1}; };
  // The fourth case has both sides on paper and no resolution: 600 pixels over 6 inches give 100
  // per inch. The sixth mixes units, so the photo's 72 per inch makes 2 inches 144 pixels. In the
  // last, both sides run into the largest side allowed.
  const struct {
    CropLength width, height;
    int resolution;
    LongPoint newSize;
    int newResolution;
  } cases[] = {{{}, {}, 0, {400, 600}, 72},
               {pixels(300), {}, 0, {200, 300}, 72},
               {{}, inches(2), 0, {400, 600}, 200},
               {inches(6), inches(3), 0, {300, 600}, 100},
               {inches(3), inches(2), 300, {600, 900}, 300},
               {inches(2), pixels(50), 0, {50, 144}, 72},
               {{}, inches(400), 300, {30000, 30000}, 300}};
  for (const auto& [width, height, resolution, newSize, newResolution] : cases) {
    const CropOptions options = {width, height, IntToFixed(resolution), DensityUnit::kPerInch, true};
    const ImageSize output = options.ComputeCropOutput({400, 600}, {{1000, 1000}, IntToFixed(72)});
    EXPECT_EQ(output.pixels, newSize);
    EXPECT_EQ(output.resolution, IntToFixed(newResolution));
  }
}

TEST(CropOptionsTest, InTheOldestStoredFormAnyValueFixesTheSize) {
  for (const Fixed height : {0, IntToFixed(600)}) {
    std::vector<uint8_t> bytes;
    TByteWriter writer(bytes);
    FieldExchange writing(writer);
    // The flag is left false here, so a true one after reading can come from the height alone.
    CropOptions{.width = {}, .height = {height}}.Exchange(writing, CropOptions::kVersion);
    writer.Flush();
    // The flag is written last; without its byte the record is as the oldest form has it.
    bytes.pop_back();

    TByteReader reader(bytes);
    FieldExchange reading(reader);
    CropOptions options;
    options.Exchange(reading, CropOptions::kOldestVersion);
    EXPECT_EQ(options.height.value, height);
    EXPECT_EQ(options.isFixed, height != 0);
  }
}

}  // namespace
