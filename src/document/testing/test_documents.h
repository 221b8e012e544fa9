#pragma once

#include <gtest/gtest.h>

#include <cstdint>
#include <memory>

#include "document/image/image_document.h"

inline constexpr ChannelLayout kRGBLayout = {ImageMode::kRGB, 8, 3};

// A flat image without a file, titled "Photo". Channel i shows Noise(seed + i).
std::unique_ptr<TImageDocument> NewNoiseDocument(LongPoint size, uint32_t seed = 1,
                                                 const ChannelLayout& layout = kRGBLayout);
testing::AssertionResult ShowsNoise(const TImageDocument& document, uint32_t seed);

// Performs a command that can be undone and that gives the whole image the noise of this seed.
void PerformRepaint(TImageDocument& document, uint32_t seed);

// A layer over the whole image, with transparency, whose channels show Noise(seed + slot).
LayerRef NewNoiseLayer(const TImageData& image, uint32_t seed);
