#pragma once

#include <random>

#include "document/image/image_data.h"

inline constexpr LongPoint kSizeOfScene = {300, 760};

// A part of a scene, 400 pixels wide. It is made of overlapping patches, whose corners are what a stitcher
// looks for.
inline ImageDataRef CropOfScene(unsigned scene, int left) {
  constexpr int kWidthOfCrop = 400;
  auto image = MakeCounted<TImageData>(LongRect::OfSize({kSizeOfScene.v, kWidthOfCrop}),
                                       ChannelLayout{ImageMode::kRGB, 8, 3});
  for (const int slot : {0, 1, 2})
    image->SetChannelRef(slot, NewConstantPixelBuffer(image->Bounds(), 8, 128));
  std::mt19937 random(scene);
  const auto upTo = [&](int limit) { return int32_t(random() % limit); };
  for (int patch = 0; patch < 900; ++patch) {
    const LongPoint corner = {upTo(kSizeOfScene.v) - 10, upTo(kSizeOfScene.h) - 10 - left};
    const LongRect rect = LongRect::At(corner, {6 + upTo(26), 6 + upTo(26)});
    for (const int slot : {0, 1, 2}) image->GetChannelRef(slot)->FillRect(rect, uint8_t(upTo(256)));
  }
  return image;
}
