#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "core/geometry.h"

namespace rows {

// Random bytes for dissolving and dithering, the same for the same seed on every machine.
class NoiseBuffer {
public:
  static constexpr int kSide = 128;
  static constexpr int kPeriod = 12281;
  // Two bytes for each pixel of the widest image.
  static constexpr int kLongestRow = 60000;

  explicit NoiseBuffer(uint32_t seed);

  // As a square that repeats in all directions.
  uint8_t At(LongPoint point) const {
    return bytes_[(point.v & (kSide - 1)) * kSide + (point.h & (kSide - 1))];
  }
  std::span<const uint8_t> Square() const { return Stream().first(kSide * kSide); }
  std::span<const uint8_t> Stream() const { return bytes_; }

private:
  std::array<uint8_t, kPeriod + kLongestRow> bytes_;
};

// Dissolved layers look as they did when they were saved only with this one.
const NoiseBuffer& StandardNoise();

// Deals the noise out row by row, so the rows must come in a fixed order.
class NoiseCursor {
public:
  explicit NoiseCursor(const NoiseBuffer& noise) : stream_(noise.Stream()) {}

  std::span<const uint8_t> TakeRow(int count);

private:
  std::span<const uint8_t> stream_;
  int position_ = 0;
};

}  // namespace rows
