#pragma once

#include <cstdint>
#include <vector>

#include "core/fixed_point.h"
#include "pixels/neighbourhood/engine.h"

// Up to this radius a blur weighs every pixel itself; above, it is a series of box means.
inline constexpr Fixed kDirectKernelLimit = 2 * kFixedOne;

// Five boxes come nearer to the bell curve; three reach less far.
enum class BoxPasses { kThree = 3, kFive = 5 };

// Of bytes that become bytes: photos, masks, soft edges. A filter that reckons on with what it has blurred
// takes `Blurred` of filters/base/field.h, which rounds nothing.
struct Blur {
  // The standard deviation in pixels. Beyond about 285 the blur grows no further.
  Fixed radius = 0;
  BoxPasses passes = BoxPasses::kThree;
};

struct Sharpening {
  int percent = 100;
  // So many levels are taken off every change.
  int threshold = 0;
};

// How many pixels far a blur is felt.
int BlurReach(Blur blur);

// For blocks in memory.
Kernel GaussianKernel(Blur blur);
Kernel UnsharpMaskKernel(Blur blur, Sharpening sharpening);
// What the blur takes away, around 128.
Kernel HighPassKernel(Blur blur);

// For channels: the bytes of those kernels, but in little memory whatever the radius. The destination may be
// the source. They fill the progress step that is open, and Escape cancels.
void GaussianBlur(const FilterSource& source, TPixelBuffer& destination, const LongRect& rect, Blur blur);
void UnsharpMask(const FilterSource& source, TPixelBuffer& destination, const LongRect& rect, Blur blur,
                 Sharpening sharpening);

// An odd number of weights that add up to 255.
std::vector<uint8_t> ComputeGaussianKernel(Fixed radius);
// The half-widths of boxes whose variances add up to the blur's, largest first.
std::vector<int> PlanBoxPasses(Blur blur);
