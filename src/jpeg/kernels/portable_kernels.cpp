/*
 * Runs the kernels in plain C++ for any processor, and is the reference that the faster set must
 * match byte for byte. Both transforms work on an 8 by 8 array: one pass over its lines, a
 * transpose, then a second pass. The order of the passes, rows first going forward and columns
 * first going back, affects the rounding and so must be the same in every set.
 */
#include <utility>

#include "jpeg/kernels/kernels.h"
#include "jpeg/kernels/row_loops.h"
#include "jpeg/kernels/transforms.h"

namespace jpeg {
namespace {

template <typename Value>
void Transpose(Value (&square)[kBlockSide][kBlockSide]) {
  for (int row = 1; row < kBlockSide; ++row) {
    for (int column = 0; column < row; ++column) std::swap(square[row][column], square[column][row]);
  }
}

void InverseDct(const int16_t* blocks, int count, const DequantisingTable& table, uint8_t* samples,
                ptrdiff_t stride) {
  for (; count > 0; --count, blocks += kBlockSize, samples += kBlockSide) {
    uint32_t lines[kBlockSide][kBlockSide];
    // Fills the array already transposed, so that each line is a column of the block. The unsigned
    // factor makes the product wrap rather than overflow.
    for (int i = 0; i < kBlockSize; ++i) lines[i % kBlockSide][i / kBlockSide] = blocks[i] * table.factors[i];
    lines[0][0] += kInverseBias;
    for (auto& column : lines) InversePass<int32_t>(column);
    Transpose(lines);
    for (int row = 0; row < kBlockSide; ++row) {
      InversePass<int32_t>(lines[row]);
      for (int i = 0; i < kBlockSide; ++i) samples[row * stride + i] = LevelOf(lines[row][i]);
    }
  }
}

CoefficientSet FindNonZero(const int16_t* block) {
  CoefficientSet nonZero = 0;
  for (int k = 0; k < kBlockSize; ++k) nonZero |= CoefficientSet{block[kNaturalIndex[k]] != 0} << k;
  return nonZero;
}

// Adding half a step away from zero before a division that truncates rounds to the nearest. The
// threshold is lopsided: with a half step of 50 and a threshold of 100, 100 gives 1, -100 gives 0
// and -101 gives -1.
int16_t Quantise(int32_t value, int32_t halfStep, int32_t threshold) {
  if (value >= threshold) return static_cast<int16_t>((value + halfStep) / (2 * halfStep));
  if (value < -threshold) return static_cast<int16_t>((value - halfStep) / (2 * halfStep));
  return 0;
}

void ForwardDct(const Sample* samples, ptrdiff_t stride, int count, const QuantisingTable& table,
                QuantisedBlock* blocks) {
  for (; count > 0; --count, ++blocks, samples += kBlockSide) {
    int32_t lines[kBlockSide][kBlockSide];
    for (int row = 0; row < kBlockSide; ++row) {
      for (int i = 0; i < kBlockSide; ++i) lines[row][i] = samples[row * stride + i];
      ForwardPass<RowFactors>(lines[row]);
    }
    Transpose(lines);
    for (auto& column : lines) ForwardPass<ColumnFactors>(column);
    lines[0][0] -= kForwardBias;
    for (int i = 0; i < kBlockSize; ++i) {
      // The lines are columns by now, so the indices are swapped to read in natural order.
      const int32_t value = lines[i % kBlockSide][i / kBlockSide];
      blocks->values[i] = Quantise(value, table.halfSteps[i], table.thresholds[i]);
    }
    blocks->nonZero = FindNonZero(blocks->values);
  }
}

}  // namespace

const Kernels& PortableKernels() {
  static constexpr Kernels kKernels = {InverseDct,  ForwardDct, FindNonZero,     DoubleSamples,
                                       FindOffsets, AddOffsets, kColourLoops<0>, kColourLoops<8>};
  return kKernels;
}

}  // namespace jpeg
