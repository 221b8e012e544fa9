/*
 * Runs a rank or contour kernel over a rectangle of a channel: the largest sample of a square
 * expands a mask, the smallest contracts it and the median smooths it.
 */
#pragma once

#include "pixels/neighbourhood/kernels.h"

// The usual runs of the engine, by name. They fill the progress step that is open, and Escape cancels.

inline void ExpandMask(const FilterSource& source, TPixelBuffer& destination, const LongRect& rect,
                       int radius) {
  RunNeighbourhoodFilter(source, destination, rect, MaxMinKernel(radius, Extreme::kMaximum));
}

// The edge value decides what happens at the borders: with 0 a full mask shrinks by `radius`
// there, with 255 it stays full.
inline void ContractMask(const FilterSource& source, TPixelBuffer& destination, const LongRect& rect,
                         int radius) {
  RunNeighbourhoodFilter(source, destination, rect, MaxMinKernel(radius, Extreme::kMinimum));
}

inline void SmoothMask(const FilterSource& source, TPixelBuffer& destination, const LongRect& rect,
                       int radius) {
  RunNeighbourhoodFilter(source, destination, rect, MedianKernel(radius));
}

inline void RunContourFilter(const FilterSource& source, TPixelBuffer& destination, const LongRect& rect,
                             const rows::Contours& contours) {
  RunNeighbourhoodFilter(source, destination, rect, ContourKernel(contours));
}
