/*
 * Checks the fastest set of kernels against the portable one, and both transforms against values
 * worked out from the definition. The comparisons feed the same seeded random data to both sets
 * and demand equal output, so they prove agreement and not correctness; the later tests supply
 * that with floating-point sums and cases worked by hand. Where FastestKernels returns the
 * portable set, the comparisons hold trivially.
 */
#include "jpeg/kernels/kernels.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>
#include <vector>

namespace jpeg {
namespace {

constexpr int kBlocks = 500;
// All blocks lie side by side in a single row of blocks, 4000 samples wide.
constexpr int kStride = kBlocks * kBlockSide;

// Both bounds are included. A fixed seed gives the same values on every run, so a failure can be
// repeated.
template <typename Value>
std::vector<Value> RandomValues(size_t count, int lowest, int highest, unsigned seed = 1) {
  std::mt19937 random(seed);
  std::vector<Value> values(count);
  for (Value& value : values)
    value = static_cast<Value>(lowest + static_cast<int>(random() % (highest - lowest + 1)));
  return values;
}

// The weight of a sample in a coefficient, and the other way round.
double Basis(int coefficient, int row, int column) {
  const auto wave = [](int frequency, int place) {
    // These factors make the transform orthonormal, which is why the same weights serve in both
    // directions.
    return frequency == 0 ? std::sqrt(0.125)
                          : 0.5 * std::cos((2 * place + 1) * frequency * std::numbers::pi / 16);
  };
  return wave(coefficient / kBlockSide, row) * wave(coefficient % kBlockSide, column);
}

std::vector<int> Forward(const Kernels& kernels, const std::vector<Sample>& samples,
                         const Quantisers& steps) {
  std::vector<QuantisedBlock> blocks(kBlocks);
  kernels.forwardDct(samples.data(), kStride, kBlocks, QuantisingTable(steps), blocks.data());
  std::vector<int> values;
  for (const QuantisedBlock& block : blocks) {
    values.insert(values.end(), std::begin(block.values), std::end(block.values));
    // The mask must describe the values actually stored, so it is compared with a fresh portable
    // scan of them.
    EXPECT_EQ(block.nonZero, PortableKernels().findNonZero(block.values));
  }
  return values;
}

std::vector<uint8_t> Inverse(const Kernels& kernels, const std::vector<int16_t>& blocks,
                             const QuantisationTable& steps) {
  std::vector<uint8_t> samples(blocks.size());
  kernels.inverseDct(blocks.data(), kBlocks, DequantisingTable(steps), samples.data(), kStride);
  return samples;
}

TEST(Kernels, FastestTransformsLikePortable) {
  // Each sample is either 0 or 65408, which is 255.5 levels. That is the most Chroma<8> yields,
  // for pure blue or pure red, and it lies above the range of the random samples.
  auto extremes = RandomValues<Sample>(kBlocks * kBlockSize, 0, 1);
  for (Sample& sample : extremes) sample *= 255 * 256 + 128;
  for (int quality = kLowestQuality; quality <= kHighestQuality; ++quality) {
    const Quantisers steps = QuantisersFor(quality, TableKind::kLuminance, 1, 1);
    // The quality doubles as the seed, so each quality sees different samples.
    for (const auto& samples : {RandomValues<Sample>(extremes.size(), 0, 255 * 256, quality), extremes}) {
      EXPECT_EQ(Forward(FastestKernels(), samples, steps), Forward(PortableKernels(), samples, steps));
    }
    // The larger values are those of a damaged file.
    for (const int limit : {1, 20, 32767}) {
      const auto blocks = RandomValues<int16_t>(kBlocks * kBlockSize, -limit, limit, quality);
      EXPECT_EQ(Inverse(FastestKernels(), blocks, steps.written),
                Inverse(PortableKernels(), blocks, steps.written));
      EXPECT_EQ(FastestKernels().findNonZero(blocks.data()), PortableKernels().findNonZero(blocks.data()));
    }
  }
}

TEST(Kernels, FastestConvertsLikePortable) {
  // An odd count that is no multiple of a vector's length, so the leftover elements at the end of
  // each loop are tested too.
  constexpr int kCount = 10007;
  // Six rows of twice the count, because halvedChroma reads two pixels from each of six rows for
  // one sample.
  const auto levels = RandomValues<uint8_t>(6 * 2 * kCount, 0, 255);
  const auto row = [&](int index) { return &levels[index * 2 * kCount]; };
  const auto encode = [&](const ColourKernels& kernels) {
    std::vector<Sample> out(5 * kCount);
    kernels.luminance({row(0), row(1), row(2)}, kCount, &out[0]);
    kernels.chroma({row(0), row(1), row(2)}, kCount, &out[kCount], &out[2 * kCount]);
    kernels.halvedChroma({row(0), row(1), row(2)}, {row(3), row(4), row(5)}, kCount, &out[3 * kCount],
                         &out[4 * kCount]);
    return out;
  };
  const auto decode = [&](const Kernels& kernels) {
    std::vector<int16_t> offsets(3 * kCount);
    std::vector<uint8_t> out(5 * kCount);
    kernels.findOffsets(row(0), row(1), kCount, {&offsets[0], &offsets[kCount], &offsets[2 * kCount]});
    // One call covers all three colours. It reads three counts of luminance, past the end of row 2
    // and into row 3, which `levels` still holds.
    kernels.addOffsets(row(2), offsets.data(), 3 * kCount, &out[0]);
    kernels.doubleSamples(row(0), kCount, &out[3 * kCount]);
    return out;
  };
  EXPECT_EQ(encode(FastestKernels().wholeLevels), encode(PortableKernels().wholeLevels));
  EXPECT_EQ(encode(FastestKernels().fractions), encode(PortableKernels().fractions));
  EXPECT_EQ(decode(FastestKernels()), decode(PortableKernels()));
}

TEST(Kernels, InverseTransformIsWithinALevelOfTheDefinition) {
  QuantisationTable steps;
  steps.fill(3);
  const auto blocks = RandomValues<int16_t>(kBlocks * kBlockSize, -25, 25);
  const auto samples = Inverse(FastestKernels(), blocks, steps);
  for (int block = 0; block < 50; ++block) {
    for (int place = 0; place < kBlockSize; ++place) {
      const int row = place / kBlockSide, column = place % kBlockSide;
      double level = 128;
      for (int i = 0; i < kBlockSize; ++i)
        level += 3 * blocks[block * kBlockSize + i] * Basis(i, row, column);
      // The expected level is clamped but not rounded, so rounding alone may use up half of the
      // tolerance.
      ASSERT_NEAR(samples[row * kStride + block * kBlockSide + column], std::clamp(level, 0.0, 255.0), 1);
    }
  }
}

// The dead zone reaches to half of 52, so 25.5 is dropped although 25.5 / 12 would round to 2.
// Beyond it the written step decides: 29.5 / 12 is 2.46 and gives 2, while 30.5 / 12 is 2.54 and
// gives 3.
TEST(Kernels, DeadZoneDropsWhatTheFinerStepWouldKeep) {
  const QuantisingTable table(QuantisersFor(2, TableKind::kLuminance, 1, 1));  // here 52, written as 12
  const int index = kNaturalIndex[60];
  const struct {
    double coefficient;
    int coded;
  } cases[] = {{25.5, 0}, {-25.5, 0}, {26.5, 2}, {-26.5, -2}, {29.5, 2}, {30.5, 3}, {-30.5, -3}};
  for (const auto& [coefficient, coded] : cases) {
    Sample samples[kBlockSize];
    for (int i = 0; i < kBlockSize; ++i) {
      // Builds a block from one coefficient around the middle level of 128, with 8 fraction bits.
      samples[i] = static_cast<Sample>(std::lround(256 * (128 + coefficient * Basis(index, i / 8, i % 8))));
    }
    QuantisedBlock block;
    FastestKernels().forwardDct(samples, kBlockSide, 1, table, &block);
    EXPECT_EQ(block.values[index], coded) << coefficient;
    // The whole mask is compared, so the other 63 coefficients must come out as zero too.
    EXPECT_EQ(block.nonZero, coded == 0 ? 0 : BandOf(60, 60));
  }
}

// The offsets come to 178, -76 and -76, so the levels are 76 + 178 = 254 and twice 76 - 76 = 0.
TEST(Kernels, SaturatedRedComesBack) {
  const uint8_t y[] = {76, 76, 76}, cb = 85, cr = 255;
  int16_t offsets[3];
  uint8_t levels[3];
  FastestKernels().findOffsets(&cb, &cr, 1, {&offsets[0], &offsets[1], &offsets[2]});
  FastestKernels().addOffsets(y, offsets, 3, levels);
  EXPECT_THAT(levels, testing::ElementsAre(254, 0, 0));
}

}  // namespace
}  // namespace jpeg
