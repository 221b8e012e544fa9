#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "graphics/paths/mask_port.h"

enum class FillRule { kEvenOdd, kNonZero };

// Where the edges of closed outlines cross the rows of a rectangle. Add the outlines, resolve once, then read
// the coverage, from any number of threads.
class EdgeBuffer {
public:
  // Each pixel is sampled at `samples` places down and across, at most 255 in all.
  EdgeBuffer(const LongRect& pixels, LongPoint samples);

  // The rectangle, counted in samples.
  const LongRect& Bounds() const { return bounds_; }
  LongPoint Zoom() const { return samples_; }

  // What lies to the left or right still counts for what is inside.
  void AddPolygonCrossings(std::span<const LongPoint> points, ZoomPoints zoom = ZoomPoints::kYes);
  void ResolveEdgeCrossings(FillRule rule);

  // Adds to each byte the number of its pixel's samples that are inside. `coverage` points at the top left of
  // `pixels`.
  void AccumulateEdgeCoverage(uint8_t* coverage, ptrdiff_t rowBytes, const LongRect& pixels) const;
  // Whether the pixels are inside; nothing if an edge runs through them. They lie in the buffer's rectangle.
  std::optional<bool> IsAllInside(const LongRect& pixels) const;

private:
  LongRect bounds_;
  LongPoint samples_;
  // For each row, twice the distance from the left, plus 1 for an edge that runs down. Once resolved, the
  // plain distances at which the inside begins and ends.
  std::vector<std::vector<int32_t>> rows_;
};
