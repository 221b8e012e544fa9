#pragma once

#include <optional>

#include "pixels/rows/resample_rows.h"
#include "pixels/transform/interpolation.h"

// The weights of every phase add up to rows::kFullWeight, so a uniform area stays uniform.

// Of 2 or 4 taps; nothing for nearest neighbour.
std::optional<rows::Filter> InterpolationKernel(Interpolation interpolation);

// The cubic kernel, widened to up to 16 taps as `ratio`, the new length over the old one, falls to a quarter.
rows::Filter CubicKernelForRatio(double ratio);
