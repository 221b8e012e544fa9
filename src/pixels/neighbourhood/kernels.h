#pragma once

#include <vector>

#include "pixels/neighbourhood/engine.h"
#include "pixels/neighbourhood/rows/small_kernel_rows.h"

// Kernels for RunNeighbourhoodFilter; those of the Gaussian blur are in blur.h.

enum class Extreme { kMinimum, kMaximum };

// Over the square that reaches `radius` pixels to each side. A radius of 0 copies.
Kernel MedianKernel(int radius);
Kernel MaxMinKernel(int radius, Extreme extreme);

// The mean of |length| + 1 pixels in a line.
Kernel MotionBlurKernel(int length, Orientation along);
// Fills each cell with its mean. The cells start at `origin`, and only what lies inside `bounds` counts and
// changes.
Kernel MosaicKernel(LongPoint cellSize, LongPoint origin, const LongRect& bounds);

// A routine of small_kernel_rows.h that leaves flat areas alone, such as rows::SharpenCross.
Kernel Kernel3x3(void (*routine)(ConstPlane from, Plane to, LongPoint size));
// The table's entry for the strength of the edge at each pixel.
Kernel EdgeMagnitudeKernel(const MapTable& table);
Kernel ContourKernel(const rows::Contours& contours);
Kernel CustomKernel(const rows::CustomWeights& weights);

// These leave a pixel alone as far as the table's entry for its edge says.
Kernel SmoothUnlessEdgeKernel(const MapTable& table);
Kernel SharpenUnlessEdgeKernel(const MapTable& table);
// Each pixel becomes the mean around the one of its neighbours whose surroundings vary least.
Kernel SmoothestNeighbourKernel();
