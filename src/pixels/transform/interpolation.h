#pragma once

#include <cstdint>
#include <optional>

// How a value between pixels is found. The preferences store these numbers.
enum class Interpolation : int16_t { kNearest, kLinear, kCubic };

// How a transform reads its source.
struct SourceSampling {
  Interpolation interpolation = Interpolation::kCubic;
  // What lies beyond the source's bounds. Without it, the outermost pixels repeat.
  std::optional<uint8_t> fill;
};
