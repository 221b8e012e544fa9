#pragma once

#include <cstddef>
#include <cstdint>

#include "jpeg/common/block.h"
#include "jpeg/header.h"
#include "jpeg/quality.h"

namespace jpeg {

// Both tables are in natural order and have the scale of their transform folded in.
struct alignas(32) DequantisingTable {
  DequantisingTable() = default;
  explicit DequantisingTable(const QuantisationTable& quantisers);

  uint32_t factors[kBlockSize] = {};
};

struct alignas(32) QuantisingTable {
  explicit QuantisingTable(const Quantisers& quantisers);

  int32_t halfSteps[kBlockSize];
  int32_t thresholds[kBlockSize];
  float reciprocals[kBlockSize];  // of the whole steps, a hair too small
};

// What the encoder transforms: a level from 0 to 255 with 8 fraction bits.
using Sample = uint16_t;

struct RgbRow {
  const uint8_t* red;
  const uint8_t* green;
  const uint8_t* blue;
};

// What the colour differences of a row of pixels add to their luminance.
struct ColourOffsets {
  int16_t* red;
  int16_t* green;
  int16_t* blue;
};

struct ColourKernels {
  void (*luminance)(RgbRow pixels, int count, Sample* y);
  void (*chroma)(RgbRow pixels, int count, Sample* cb, Sample* cr);
  // One sample for every two by two pixels.
  void (*halvedChroma)(RgbRow upper, RgbRow lower, int count, Sample* cb, Sample* cr);
};

// The hot loops. Every set gives the same bytes for every input. No two arguments may overlap.
struct Kernels {
  // Transform `count` blocks that lie side by side in rows of `stride` samples.
  void (*inverseDct)(const int16_t* blocks, int count, const DequantisingTable& table, uint8_t* samples,
                     ptrdiff_t stride);
  void (*forwardDct)(const Sample* samples, ptrdiff_t stride, int count, const QuantisingTable& table,
                     QuantisedBlock* blocks);
  CoefficientSet (*findNonZero)(const int16_t* block);

  void (*doubleSamples)(const uint8_t* samples, int count, uint8_t* doubled);
  void (*findOffsets)(const uint8_t* cb, const uint8_t* cr, int count, ColourOffsets offsets);
  void (*addOffsets)(const uint8_t* y, const int16_t* offsets, int count, uint8_t* levels);

  ColourKernels wholeLevels;  // round to whole levels
  ColourKernels fractions;    // keep the fraction bits
};

const Kernels& PortableKernels();
#ifdef __x86_64__
const Kernels& Avx2Kernels();  // only where the processor has it
#endif

const Kernels& FastestKernels();

// The level of a block that holds nothing but its DC value.
uint8_t AverageLevel(int16_t dc, const DequantisingTable& table);

// Between cyan, magenta, yellow and red, green, blue; in place too.
void Invert(const uint8_t* levels, int count, uint8_t* inverted);

}  // namespace jpeg
