#pragma once

#include <cstdint>

// The scaled cosine transform of Arai, Agui and Nakajima over eight values, written once for single numbers
// and for vectors of them. All is static: each set of kernels compiles its own copy for its own processor.

namespace jpeg {

inline constexpr int kInverseFractionBits = 18;
// Added to the DC term: the level shift, and the rounding of the last shift.
inline constexpr uint32_t kInverseBias = (128 << kInverseFractionBits) + (1 << (kInverseFractionBits - 1));
// Taken from the DC term: the level shift of 64 samples with 16 fraction bits.
inline constexpr int32_t kForwardBias = 1 << 29;

static inline uint8_t LevelOf(uint32_t result) {
  const int32_t level = static_cast<int32_t>(result) >> kInverseFractionBits;
  return static_cast<uint8_t>(level < 0 ? 0 : level > 255 ? 255 : level);
}

// The values are signed but held unsigned, so that whatever a damaged file holds merely wraps around.
template <typename Signed, typename Unsigned>
static inline void InversePass(Unsigned (&x)[8]) {
  const auto down = [](Unsigned value, int bits) { return Unsigned(Signed(value) >> bits); };
  const Unsigned sum17 = x[1] + x[7], difference17 = x[1] - x[7];
  const Unsigned sum35 = x[3] + x[5], difference35 = x[3] - x[5];
  const Unsigned shared = down(difference17 - difference35, 13) * 3135;
  const Unsigned outer = down(difference17, 13) * 10703 - shared;
  const Unsigned middle = down(sum17 - sum35, 8) * 181;
  const Unsigned inner = shared - down(difference35, 13) * 4433;
  const Unsigned odd[4] = {sum17 + sum35 + outer, outer + middle, middle + inner, inner};

  const Unsigned sum04 = x[0] + x[4], difference04 = x[0] - x[4];
  const Unsigned turned = down(x[2] - x[6], 8) * 181;
  const Unsigned sum26 = x[2] + x[6] + turned;
  const Unsigned even[4] = {sum04 + sum26, difference04 + turned, difference04 - turned, sum04 - sum26};

  for (int i = 0; i < 4; ++i) {
    x[i] = even[i] + odd[i];
    x[7 - i] = even[i] - odd[i];
  }
}

// The multiplications of the first pass, which take 8 fraction bits to 16.
struct RowFactors {
  static auto By1(auto v) { return v << 8; }
  static auto By0707(auto v) { return v * 181; }
  static auto By0383(auto v) { return v * 98 - (v >> 5); }
  static auto By0541(auto v) { return v * 138 + (v * 17 >> 5); }
  static auto By1307(auto v) { return v * 335 - (v >> 1); }
};

// Those of the second pass, where a product would not fit.
struct ColumnFactors {
  static auto By1(auto v) { return v; }
  static auto By0707(auto v) { return (v + (v >> 2) + ((v + (v >> 2) + (v >> 4)) >> 3)) >> 1; }
  static auto By0383(auto v) { return ((v - (v >> 6)) >> 7) + ((v - (v >> 2)) >> 1); }
  static auto By0541(auto v) { return (v + (v >> 4) + ((v + ((v + (v >> 4)) >> 2)) >> 6)) >> 1; }
  static auto By1307(auto v) { return v + (v >> 2) + (v >> 4) - ((v - (v >> 2)) >> 7); }
};

template <typename Factors, typename Signed>
static inline void ForwardPass(Signed (&x)[8]) {
  const Signed s07 = x[0] + x[7], s16 = x[1] + x[6], s25 = x[2] + x[5], s34 = x[3] + x[4];
  const Signed d07 = x[0] - x[7], d16 = x[1] - x[6], d25 = x[2] - x[5], d34 = x[3] - x[4];

  const Signed turned = Factors::By0707((s07 - s34) + (s16 - s25));
  x[0] = Factors::By1((s07 + s34) + (s16 + s25));
  x[4] = Factors::By1((s07 + s34) - (s16 + s25));
  x[2] = Factors::By1(s07 - s34) + turned;
  x[6] = Factors::By1(s07 - s34) - turned;

  const Signed middle = Factors::By0707(d16 + d25);
  const Signed shared = Factors::By0383((d07 + d16) - (d25 + d34));
  const Signed inner = Factors::By0541(d25 + d34) - shared;
  const Signed outer = Factors::By1307(d07 + d16) - shared;
  x[1] = Factors::By1(d07) + middle + outer;
  x[7] = Factors::By1(d07) + middle - outer;
  x[3] = Factors::By1(d07) - middle - inner;
  x[5] = Factors::By1(d07) - middle + inner;
}

}  // namespace jpeg
