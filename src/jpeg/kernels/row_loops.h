/*
 * Converts rows between RGB and luminance with two colour differences, in integers only, and
 * doubles chroma samples. Encoding loops write samples scaled by 256, with the fraction kept or
 * rounded away by the template argument. Decoding takes two steps: FindOffsets turns chroma into
 * an offset for each colour, and AddOffsets adds one colour's offsets to luminance and clamps.
 * Every constant and rounding step shapes the output bytes.
 */
#pragma once

#include <cstdint>

#include "jpeg/kernels/kernels.h"

// Loops that the compiler vectorises. All is static: each set of kernels compiles its own copy for its own
// processor.

namespace jpeg {

static inline void DoubleSamples(const uint8_t* __restrict samples, int count, uint8_t* __restrict doubled) {
  for (int i = 0; i < count; ++i) doubled[2 * i] = doubled[2 * i + 1] = samples[i];
}

static inline void FindOffsets(const uint8_t* __restrict cb, const uint8_t* __restrict cr, int count,
                               ColourOffsets offsets) {
  constexpr int kCoarse = ~0xFFF;
  // The subtracted constant is 128 times the factor, less 32768 for rounding. A neutral 128
  // therefore leaves 32768, which shifts down to 0.
  for (int i = 0; i < count; ++i) offsets.red[i] = static_cast<int16_t>((91881 * cr[i] - 11728000) >> 16);
  for (int i = 0; i < count; ++i) offsets.blue[i] = static_cast<int16_t>((116130 * cb[i] - 14831872) >> 16);
  for (int i = 0; i < count; ++i) {
    // Each product loses its low 12 bits before the sum, which can change the result, so the masks
    // cannot be merged into one. For neutral chroma the sum is 524288, half of 1 << 20, and the
    // loss is 0.
    const int loss = ((360853 * cb[i] - 45662848) & kCoarse) + ((748826 * cr[i] - 95847680) & kCoarse);
    offsets.green[i] = static_cast<int16_t>(-(loss >> 20));
  }
}

static inline void AddOffsets(const uint8_t* __restrict y, const int16_t* __restrict offsets, int count,
                              uint8_t* __restrict levels) {
  for (int i = 0; i < count; ++i) {
    const auto sum = static_cast<int16_t>(y[i] + offsets[i]);
    const int16_t raised = sum < 0 ? int16_t{0} : sum;
    levels[i] = static_cast<uint8_t>(raised > 255 ? int16_t{255} : raised);
  }
}

// `kFractionBits` is 0 or 8: how many of a sample's fraction bits are used.
template <int kFractionBits>
static void Luminance(RgbRow pixels, int count, Sample* __restrict y) {
  for (int i = 0; i < count; ++i) {
    const int red = pixels.red[i], green = pixels.green[i], blue = pixels.blue[i];
    if constexpr (kFractionBits == 0) {
      // The weights add up to 65536, so white stays at 255. The shift left then gives the whole
      // level 8 empty fraction bits.
      y[i] = static_cast<Sample>((19595 * red + 38470 * green + 7471 * blue + 32768) >> 16 << 8);
    } else {
      // Each product is rounded by itself to 8 fraction bits. White gives 19519 + 38319 + 7442 =
      // 65280, exactly 255 * 256.
      y[i] = static_cast<Sample>(((78381 * red + 512) >> 10) + ((153879 * green + 512) >> 10) +
                                 ((29884 * blue + 512) >> 10));
    }
  }
}

// The colour differences of one pixel or of the sum of two, with 18 fraction bits.
static inline int BlueDifference(int red, int green, int blue) {
  // The two factors add up to 1 << 17, one half in 18 fraction bits. Grey gives 0 and pure blue
  // 127.5 levels.
  return 44233 * (blue - red) + 86839 * (blue - green);
}
static inline int RedDifference(int red, int green, int blue) {
  return 109756 * (red - green) + 21316 * (red - blue);
}

// Halves round down, so that pure blue and pure red end at 255 and not at 256.
template <int kBitsIn, int kBitsOut>
static inline int CentreAndRound(int difference) {
  constexpr int kDropped = kBitsIn - kBitsOut;
  // Pure blue reaches 127.5 + 128 = 255.5; the -1 makes that 255 when no fraction bits are kept.
  return (difference + (128 << kBitsIn) + (1 << (kDropped - 1)) - 1) >> kDropped;
}

template <int kFractionBits>
static void Chroma(RgbRow pixels, int count, Sample* __restrict cb, Sample* __restrict cr) {
  const auto sample = [](int difference) {
    return static_cast<Sample>(CentreAndRound<18, kFractionBits>(difference) << (8 - kFractionBits));
  };
  for (int i = 0; i < count; ++i) {
    cb[i] = sample(BlueDifference(pixels.red[i], pixels.green[i], pixels.blue[i]));
    cr[i] = sample(RedDifference(pixels.red[i], pixels.green[i], pixels.blue[i]));
  }
}

template <int kFractionBits>
static void HalvedChroma(RgbRow upper, RgbRow lower, int count, Sample* __restrict cb,
                         Sample* __restrict cr) {
  const auto sample = [](int above, int below) {
    // The sum of two pixels counts as one more fraction bit, hence 19, which makes it their mean.
    // Each row is rounded before the two are averaged, and that last half rounds up: 100 and 101
    // give 101.
    const int sum = CentreAndRound<19, kFractionBits>(above) + CentreAndRound<19, kFractionBits>(below);
    return static_cast<Sample>((sum + 1) >> 1 << (8 - kFractionBits));
  };
  for (int i = 0; i < count; ++i) {
    // Every row must hold 2 * count pixels, so an odd width has to be padded beforehand.
    const auto pair = [i](const uint8_t* row) { return row[2 * i] + row[2 * i + 1]; };
    const int red0 = pair(upper.red), green0 = pair(upper.green), blue0 = pair(upper.blue);
    const int red1 = pair(lower.red), green1 = pair(lower.green), blue1 = pair(lower.blue);
    cb[i] = sample(BlueDifference(red0, green0, blue0), BlueDifference(red1, green1, blue1));
    cr[i] = sample(RedDifference(red0, green0, blue0), RedDifference(red1, green1, blue1));
  }
}

template <int kFractionBits>
static constexpr ColourKernels kColourLoops = {Luminance<kFractionBits>, Chroma<kFractionBits>,
                                               HalvedChroma<kFractionBits>};

}  // namespace jpeg
