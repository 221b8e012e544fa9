/*
 * Checks the constraint of mouse movements and the choice of a layer under a pixel. The layer test
 * builds one small image and alters it step by step, so each expectation rests on the changes made
 * before it.
 */
#include <gtest/gtest.h>

#include "document/image/image_data.h"
#include "testing/printers.h"
#include "tools/base/hit_tests.h"
#include "tools/base/mouse_sample.h"

namespace {

TEST(ConstrainDelta45, TakesAnAxisOrADiagonal) {
  // Points are given as down, then across.
  const std::pair<LongPoint, LongPoint> cases[] = {
      {{5, 10}, {0, 10}}, {{-10, 5}, {-10, 0}}, {{6, -10}, {6, -6}}, {{0, 0}, {0, 0}}};
  for (const auto& [delta, expected] : cases) EXPECT_EQ(ConstrainDelta45(delta), expected);
}

TEST(PickLayerAt, TakesTheLayerThatShowsMost) {
  const LongRect bounds = {0, 0, 4, 4};
  TImageData image(bounds, {});
  for (int index = 0; index < 2; ++index) {
    const LayerRef layer = MakeCounted<TLayer>();
    layer->channels[0] = NewConstantPixelBuffer(bounds, 8, 0);
    layer->channels[kTransparencySlot] = NewConstantPixelBuffer(bounds, 8, 255);
    image.AddLayer(index, layer);
  }
  TLayer& upper = *image.GetLayerRef(1);
  // Just over half: the upper layer takes 128 and leaves 127 for the opaque one below.
  upper.info.opacity = 128;
  EXPECT_EQ(PickLayerAt(image, {1, 1}), 1);
  // The bounds end before 4, so this pixel is outside the image.
  EXPECT_EQ(PickLayerAt(image, {1, 4}), std::nullopt);
  upper.info.opacity = 127;
  EXPECT_EQ(PickLayerAt(image, {1, 1}), 0);

  // With its rival hidden, the upper layer wins even at 127.
  image.GetLayerRef(0)->visible = false;
  EXPECT_EQ(PickLayerAt(image, {1, 1}), 1);
  upper.mask = NewConstantPixelBuffer(bounds, 8, 0);
  EXPECT_EQ(PickLayerAt(image, {1, 1}), std::nullopt);
}

}  // namespace
