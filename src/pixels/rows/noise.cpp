/*
 * Fills the buffer from a seeded generator, and deals it out in consecutive rows that wrap at
 * kPeriod.
 */
#include "pixels/rows/noise.h"

#include <random>

namespace rows {

NoiseBuffer::NoiseBuffer(uint32_t seed) {
  std::minstd_rand0 random(seed);
  random.discard(2);
  for (uint8_t& byte : bytes_) byte = static_cast<uint8_t>(random() >> 8);
}

const NoiseBuffer& StandardNoise() {
  static const NoiseBuffer kNoise(4);
  return kNoise;
}

std::span<const uint8_t> NoiseCursor::TakeRow(int count) {
  // position_ is at most kPeriod here, so a count up to kLongestRow stays inside the buffer.
  const std::span<const uint8_t> row = stream_.subspan(position_, count);
  position_ += count;
  while (position_ > NoiseBuffer::kPeriod) position_ -= NoiseBuffer::kPeriod;
  return row;
}

}  // namespace rows
