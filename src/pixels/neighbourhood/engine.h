#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "pixels/pixel_buffer.h"
#include "pixels/rows/plane.h"

// What a kernel is given. Both planes point at the top left pixel of `area`, with the samples of a row side
// by side; `from` can be read as far around it as the kernel reaches.
struct KernelBlock {
  ConstPlane from;
  Plane to;
  LongRect area;

  LongPoint Size() const { return area.Size(); }
};

struct Kernel {
  // Rows above and below, and columns to either side.
  LongPoint reach;
  // Pure; runs on any thread.
  std::function<void(const KernelBlock& block)> run;
  // What becomes of a pixel amid equal ones. Empty when that depends on its place.
  std::function<uint8_t(uint8_t value)> ofUniform = std::identity();
};

// An 8-bit channel. Beyond its bounds lies `edgeValue`; without one, the outermost pixels repeat.
struct FilterSource {
  const TPixelBuffer& buffer;
  std::optional<uint8_t> edgeValue;
};

// The same in memory. `pixels` points at the top left of `bounds`, with any steps.
struct FilterSourceBlock {
  ConstPlane pixels;
  LongRect bounds;
  std::optional<uint8_t> edgeValue;
};

// Makes `rect` of the destination, which may be the source, on all cores. A failure leaves it partly written.
void RunNeighbourhoodFilter(const FilterSource& source, TPixelBuffer& destination, const LongRect& rect,
                            const Kernel& kernel, Progress progress = Progress::kShown);

// For any thread. `to` points at the top left of `rect`, with any steps, and must not overlap the source.
void RunNeighbourhoodFilter(const FilterSourceBlock& source, Plane to, const LongRect& rect,
                            const Kernel& kernel);

// What the kernel reads to make `rect`.
inline LongRect SourceRectFor(const LongRect& rect, const Kernel& kernel) {
  return rect.InsetByPoint(-kernel.reach);
}
