#pragma once

#include "commands/preview/filter.h"
#include "filters/base/places.h"

// Where a pixel comes from.
using Warp = std::function<Place(LongPoint pixel)>;

// Cubic; where the image shrinks, the mean of four samples.
void RunWarp(const Warp& warp, const Block& from, Block& to, const LongRect& canvas);

// For one that moves nothing further than `reach`.
Effect ShiftingWarp(const Warp& warp, double reach, const LongRect& canvas);
// For one that may go far, but changes little from pixel to pixel.
Effect SmoothWarp(const Warp& warp, const LongRect& canvas);

// What the samples of a warp need around their places.
inline constexpr int32_t kWarpMargin = 3;
