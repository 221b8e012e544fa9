#include "jpeg/kernels/kernels.h"

#include <cmath>
#include <numbers>

#include "jpeg/kernels/transforms.h"

namespace jpeg {
namespace {

// The fast transforms leave out one multiplication for each coefficient; this is its factor.
double TransformScale(int naturalIndex) {
  const auto scale = [](int frequency) {
    return frequency == 0 ? 1 : std::numbers::sqrt2 * std::cos(frequency * std::numbers::pi / 16);
  };
  return scale(naturalIndex / kBlockSide) * scale(naturalIndex % kBlockSide);
}

}  // namespace

DequantisingTable::DequantisingTable(const QuantisationTable& quantisers) {
  for (int k = 0; k < kBlockSize; ++k) {
    const int index = kNaturalIndex[k];
    factors[index] = quantisers[k] * static_cast<uint32_t>(std::lround((1 << 15) / TransformScale(index)));
  }
}

QuantisingTable::QuantisingTable(const Quantisers& quantisers) {
  // More than the rounding errors of a quotient in floats, less than one in the largest quotient.
  constexpr double kShortfall = 1 - 0x1p-20;
  for (int k = 0; k < kBlockSize; ++k) {
    const int index = kNaturalIndex[k];
    const auto half = static_cast<int32_t>(std::lround((1 << 18) * TransformScale(index)));
    halfSteps[index] = quantisers.written[k] * half;
    thresholds[index] = k == 0 ? 0 : quantisers.deadZone[k] * half;
    reciprocals[index] = static_cast<float>(kShortfall / (2.0 * halfSteps[index]));
  }
}

const Kernels& FastestKernels() {
#ifdef __x86_64__
  if (__builtin_cpu_supports("avx2")) return Avx2Kernels();
#endif
  return PortableKernels();
}

uint8_t AverageLevel(int16_t dc, const DequantisingTable& table) {
  return LevelOf(dc * table.factors[0] + kInverseBias);
}

void Invert(const uint8_t* levels, int count, uint8_t* inverted) {
  for (int i = 0; i < count; ++i) inverted[i] = static_cast<uint8_t>(255 - levels[i]);
}

}  // namespace jpeg
