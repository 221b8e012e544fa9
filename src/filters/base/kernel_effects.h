/*
 * Turns kernels into blocks and effects, plane by plane; the source must extend past the result by
 * the kernel's reach.
 */
#pragma once

#include "commands/preview/filter.h"
#include "pixels/neighbourhood/blur.h"
#include "pixels/neighbourhood/kernels.h"

inline Blur BlurOfPixels(double sigma) {
  return {std::max(Fixed(sigma * kFixedOne), kFixedOne / 10)};
}

inline void RunKernel(const Kernel& kernel, const Block& from, const Block& to) {
  for (int plane = 0; plane < to.CountPlanes(); ++plane) {
    RunNeighbourhoodFilter({from[plane], from.Area()}, to[plane], to.Area(), kernel);
  }
}

// Of all of the block that the kernel has the margins for.
inline Block Filtered(const Block& from, const Kernel& kernel) {
  // With a reach of 3 each way, 20 by 20 pixels leave 14 by 14.
  Block to(from.Area().InsetByPoint(kernel.reach), from.CountPlanes());
  RunKernel(kernel, from, to);
  return to;
}

// The kernel is captured by value, since the effect outlives this call.
inline Effect KernelEffect(const Kernel& kernel) {
  return {[=](const Block& from, Block& to) { RunKernel(kernel, from, to); }, Reaching(kernel.reach)};
}
