// This file alone is compiled for AVX2. It must not call an inline function that other files use too, or the
// linker might give them this file's copy.
#ifdef __x86_64__

#include <immintrin.h>

#include "jpeg/kernels/kernels.h"
#include "jpeg/kernels/row_loops.h"
#include "jpeg/kernels/transforms.h"

namespace jpeg {
namespace {

using Signed = int32_t __attribute__((vector_size(32)));
using Unsigned = uint32_t __attribute__((vector_size(32)));

__m128i Load128(const void* from) {
  return _mm_loadu_si128(static_cast<const __m128i*>(from));
}

// Unaligned loads, so blocks and rows of samples may start at any address.
__m256i Load256(const void* from) {
  return _mm256_loadu_si256(static_cast<const __m256i*>(from));
}

// The unpacks work inside each 128-bit half. After two rounds quads[0] holds column 0 of rows 0 to
// 3 in its low half and column 4 in its high half, and quads[4] the same for rows 4 to 7. The last
// loop joins the low halves into x[0] and the high halves into x[4].
template <typename Vector>
[[gnu::always_inline]] inline void Transpose(Vector (&x)[8]) {
  __m256i pairs[8], quads[8];
  for (int i = 0; i < 8; i += 2) {
    pairs[i] = _mm256_unpacklo_epi32(__m256i(x[i]), __m256i(x[i + 1]));
    pairs[i + 1] = _mm256_unpackhi_epi32(__m256i(x[i]), __m256i(x[i + 1]));
  }
  for (int i = 0; i < 8; i += 4) {
    quads[i] = _mm256_unpacklo_epi64(pairs[i], pairs[i + 2]);
    quads[i + 1] = _mm256_unpackhi_epi64(pairs[i], pairs[i + 2]);
    quads[i + 2] = _mm256_unpacklo_epi64(pairs[i + 1], pairs[i + 3]);
    quads[i + 3] = _mm256_unpackhi_epi64(pairs[i + 1], pairs[i + 3]);
  }
  for (int i = 0; i < 4; ++i) {
    x[i] = Vector(_mm256_permute2x128_si256(quads[i], quads[i + 4], 0x20));
    x[i + 4] = Vector(_mm256_permute2x128_si256(quads[i], quads[i + 4], 0x31));
  }
}

// Four columns of results as bytes, four to a row: rows 0 to 3 in the low half, 4 to 7 in the high one.
__m256i PackColumns(const Unsigned* columns) {
  // The cast to signed makes the shift arithmetic, so negative results stay negative. A shifted
  // level fits in 14 bits, so the first pack never saturates, and the second clamps to 0 to 255
  // just as LevelOf does.
  const auto level = [columns](int i) { return __m256i(Signed(columns[i]) >> kInverseFractionBits); };
  const __m256i bytes =
      _mm256_packus_epi16(_mm256_packs_epi32(level(0), level(1)), _mm256_packs_epi32(level(2), level(3)));
  // After the packs each half holds four bytes of one column after another, so bytes 0, 4, 8 and
  // 12 make up its first row.
  const __m128i byRows = _mm_setr_epi8(0, 4, 8, 12, 1, 5, 9, 13, 2, 6, 10, 14, 3, 7, 11, 15);
  return _mm256_shuffle_epi8(bytes, _mm256_broadcastsi128_si256(byRows));
}

// Each store writes exactly 8 bytes, so the neighbouring block in the same rows is left alone.
void StoreTwoRows(__m128i rows, uint8_t* samples, ptrdiff_t stride) {
  _mm_storeu_si64(samples, rows);
  _mm_storeu_si64(samples + stride, _mm_unpackhi_epi64(rows, rows));
}

void InverseDct(const int16_t* blocks, int count, const DequantisingTable& table, uint8_t* samples,
                ptrdiff_t stride) {
  for (; count > 0; --count, blocks += kBlockSize, samples += kBlockSide) {
    Unsigned x[8];
    for (int row = 0; row < 8; ++row) {
      // Coefficients are sign-extended and then multiplied as unsigned, so an oversized product
      // wraps as it does in the portable version.
      x[row] = Unsigned(_mm256_cvtepi16_epi32(Load128(blocks + 8 * row))) *
               Unsigned(Load256(table.factors + 8 * row));
    }
    // The braces set the first lane only, so this reaches just the DC term. Both passes carry that
    // term with weight 1 into all 64 samples.
    x[0] += Unsigned{kInverseBias};
    InversePass<Signed>(x);
    // There is no second transpose: x now holds columns, and PackColumns turns them back into
    // rows.
    Transpose(x);
    InversePass<Signed>(x);

    const __m256i left = PackColumns(x), right = PackColumns(x + 4);
    const __m256i rows0145 = _mm256_unpacklo_epi32(left, right);
    const __m256i rows2367 = _mm256_unpackhi_epi32(left, right);
    StoreTwoRows(_mm256_castsi256_si128(rows0145), samples, stride);
    StoreTwoRows(_mm256_castsi256_si128(rows2367), samples + 2 * stride, stride);
    StoreTwoRows(_mm256_extracti128_si256(rows0145, 1), samples + 4 * stride, stride);
    StoreTwoRows(_mm256_extracti128_si256(rows2367, 1), samples + 6 * stride, stride);
  }
}

// For each pair of rows, the shuffle that takes its 16 bytes to their zigzag positions and clears the others.
struct ZigzagShuffles {
  constexpr ZigzagShuffles() {
    for (int pair = 0; pair < 4; ++pair) {
      for (int k = 0; k < kBlockSize; ++k) {
        const int index = kNaturalIndex[k];
        // A negative index makes the byte shuffle write zero, so the results for the four pairs
        // can be merged with OR. Natural index 17, for example, is byte 1 of pair 1.
        sources[pair][k] = static_cast<int8_t>(index / 16 == pair ? index % 16 : -1);
      }
    }
  }

  int8_t sources[4][kBlockSize] = {};
};

[[gnu::always_inline]] inline CoefficientSet NonZeroOf(const __m256i (&rowPairs)[4]) {
  static constexpr ZigzagShuffles kShuffles;
  __m256i low = _mm256_setzero_si256(), high = low;
  for (int pair = 0; pair < 4; ++pair) {
    // The saturating pack keeps every non-zero value non-zero: 256 becomes 127, where cutting off
    // the high byte would give 0.
    const __m256i bytes = _mm256_packs_epi16(rowPairs[pair], rowPairs[pair]);
    // A byte shuffle cannot cross the 128-bit halves, so both halves get all 16 bytes of the pair.
    const __m256i inBothHalves = _mm256_permute4x64_epi64(bytes, 0b10'00'10'00);
    low |= _mm256_shuffle_epi8(inBothHalves, Load256(kShuffles.sources[pair]));
    high |= _mm256_shuffle_epi8(inBothHalves, Load256(kShuffles.sources[pair] + 32));
  }
  const auto zeros = [](__m256i bytes) -> CoefficientSet {
    // The mask is made unsigned before it widens. As a negative int it would spread ones over the
    // upper 32 bits.
    return static_cast<uint32_t>(_mm256_movemask_epi8(_mm256_cmpeq_epi8(bytes, _mm256_setzero_si256())));
  };
  return ~(zeros(low) | zeros(high) << 32);
}

CoefficientSet FindNonZero(const int16_t* block) {
  return NonZeroOf({Load256(block), Load256(block + 16), Load256(block + 32), Load256(block + 48)});
}

// Divides exactly: the quotient in floats is right or one too small, and the remainder tells which.
__m256i QuantiseRow(Signed values, const QuantisingTable& table, int row) {
  const auto halfStep = Signed(Load256(table.halfSteps + 8 * row));
  const Signed step = halfStep + halfStep;
  const Signed dividend = Signed(_mm256_abs_epi32(__m256i(values))) + halfStep;
  auto quotient = Signed(_mm256_cvttps_epi32(_mm256_cvtepi32_ps(__m256i(dividend)) *
                                             _mm256_loadu_ps(table.reciprocals + 8 * row)));
  // A true comparison is -1, so subtracting it adds one. With a half step of 50, a value of 150
  // gives a dividend of 200, whose float quotient falls just short of 2 and truncates to 1; the
  // remainder of 100 is a whole step and corrects it to 2.
  quotient -= dividend - quotient * step >= step;
  // For a negative value the XOR gives its magnitude less one. With a threshold of 100 this keeps
  // 100 and -101 but drops -100, the same lopsided rule as in the portable Quantise.
  const Signed dropped = (values ^ (values >> 31)) < Signed(Load256(table.thresholds + 8 * row));
  return _mm256_sign_epi32(__m256i(quotient & ~dropped), __m256i(values));
}

void ForwardDct(const Sample* samples, ptrdiff_t stride, int count, const QuantisingTable& table,
                QuantisedBlock* blocks) {
  for (; count > 0; --count, ++blocks, samples += kBlockSide) {
    Signed x[8];
    for (int row = 0; row < 8; ++row) x[row] = Signed(_mm256_cvtepu16_epi32(Load128(samples + row * stride)));
    // ForwardPass combines whole vectors, so the rows must become columns before the row pass. The
    // second transpose restores natural order, which the tables are in.
    Transpose(x);
    ForwardPass<RowFactors>(x);
    Transpose(x);
    ForwardPass<ColumnFactors>(x);
    x[0] -= Signed{kForwardBias};

    __m256i rowPairs[4];
    for (int row = 0; row < 8; row += 2) {
      const __m256i mixed =
          _mm256_packs_epi32(QuantiseRow(x[row], table, row), QuantiseRow(x[row + 1], table, row + 1));
      // The pack interleaves the halves of the two rows; swapping the middle quarters puts each
      // row back in one piece.
      rowPairs[row / 2] = _mm256_permute4x64_epi64(mixed, 0b11'01'10'00);
      _mm256_storeu_si256(reinterpret_cast<__m256i*>(blocks->values + 8 * row), rowPairs[row / 2]);
    }
    blocks->nonZero = NonZeroOf(rowPairs);
  }
}

}  // namespace

const Kernels& Avx2Kernels() {
  // The order must follow the fields of Kernels. The last two have the same type, so swapping them
  // would still compile.
  static constexpr Kernels kKernels = {InverseDct,  ForwardDct, FindNonZero,     DoubleSamples,
                                       FindOffsets, AddOffsets, kColourLoops<0>, kColourLoops<8>};
  return kKernels;
}

}  // namespace jpeg

#endif
