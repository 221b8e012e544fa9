#pragma once

#include <gtest/gtest.h>

#include <cstdint>
#include <functional>

#include "pixels/pixel_buffer.h"

// The 8-bit value that a test wants at a point.
using PixelRule = std::function<uint8_t(LongPoint)>;

// Noise that depends only on the point and the seed, so that an image of any size can be checked without a
// copy.
PixelRule Noise(uint32_t seed);

PixelBufferRef NewBufferOf(const LongRect& bounds, const PixelRule& rule, int depth = 8);
void Paint(TPixelBuffer& buffer, const PixelRule& rule);
// Names a pixel that differs. One-bit pixels count as 0 and 255, 16-bit samples by both their bytes.
testing::AssertionResult Shows(const TPixelBuffer& buffer, const PixelRule& rule);
