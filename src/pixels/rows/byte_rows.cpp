/*
 * Copies, fills, maps and examines blocks of 8-bit samples that are reached by row and column
 * steps. CopyRows first turns or mirrors both planes alike, so that the destination runs forwards
 * where it can, and then picks a loop that suits the source's steps. The checks for a uniform
 * value, for values below half and for bounds all rest on one OR over a row's differences.
 */
#include "pixels/rows/byte_rows.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "pixels/rows/sample_loop.h"

namespace rows {
namespace {

template <typename Change>
[[gnu::always_inline]] inline void ChangeSamples(ConstPlane from, Plane to, LongPoint size, Change change) {
  ForEachSample(
      size, [change](uint8_t in, uint8_t& out) { out = change(in); }, from, to);
}

// All bits in which a sample of the row differs from `value`.
[[gnu::always_inline]] inline uint8_t DifferingBits(ConstPlane from, int row, int columns, uint8_t value) {
  const uint8_t* in = from.Row(row);
  uint8_t bits = 0;
  // A step known to be 1 lets the compiler take many samples at a time.
  if (from.columnStep == 1) {
    for (int i = 0; i < columns; ++i) bits |= in[i] ^ value;
  } else {
    for (int i = 0; i < columns; ++i) bits |= in[i * from.columnStep] ^ value;
  }
  return bits;
}

void CopyOneByOne(ConstPlane from, Plane to, LongPoint size) {
  ChangeSamples(from, to, size, [](uint8_t sample) { return sample; });
}

ROW_ROUTINE void CopyMirrored(ConstPlane from, Plane to, LongPoint size) {
  for (int row = 0; row < size.v; ++row) {
    // The source's column step is -1 here, so a row's first sample has its highest address.
    const uint8_t* __restrict in = from.Row(row);
    uint8_t* __restrict out = to.Row(row);
    for (int i = 0; i < size.h; ++i) out[i] = in[-i];
  }
}

constexpr int kSquare = 16;
using SquareRow = uint8_t __attribute__((vector_size(kSquare)));

// Four perfect shuffles of sixteen rows transpose them.
[[gnu::always_inline]] inline void TransposeSquare(ConstPlane from, Plane to) {
  SquareRow lines[kSquare];
  // Reads 16 neighbours in memory, which are samples down column i, so each line starts as a
  // column and ends as a row.
  for (int i = 0; i < kSquare; ++i) std::memcpy(&lines[i], &from[{0, i}], kSquare);
#pragma GCC unroll 4
  for (int pass = 0; pass < 4; ++pass) {
    SquareRow mixed[kSquare];
    for (int i = 0; i < kSquare / 2; ++i) {
      const SquareRow a = lines[i];
      const SquareRow b = lines[i + kSquare / 2];
      mixed[2 * i] = __builtin_shufflevector(a, b, 0, 16, 1, 17, 2, 18, 3, 19, 4, 20, 5, 21, 6, 22, 7, 23);
      mixed[2 * i + 1] =
          __builtin_shufflevector(a, b, 8, 24, 9, 25, 10, 26, 11, 27, 12, 28, 13, 29, 14, 30, 15, 31);
    }
    std::copy_n(mixed, kSquare, lines);
  }
  for (int i = 0; i < kSquare; ++i) std::memcpy(to.Row(i), &lines[i], kSquare);
}

// The source's samples are neighbours down its columns, the destination's along its rows.
ROW_ROUTINE void CopyTransposed(ConstPlane from, Plane to, LongPoint size) {
  // A block narrower or lower than a square would get negative corners below.
  if (size.v < kSquare || size.h < kSquare) return CopyOneByOne(from, to, size);
  for (int v = 0; v < size.v; v += kSquare) {
    for (int h = 0; h < size.h; h += kSquare) {
      // The last squares overlap those before them.
      const LongPoint corner{std::min(v, size.v - kSquare), std::min(h, size.h - kSquare)};
      // With 20 rows the corners are at 0 and 4, so rows 4 to 15 are written twice, with the same
      // values.
      TransposeSquare(from.From(corner), to.From(corner));
    }
  }
}

}  // namespace

void CopyRows(ConstPlane from, Plane to, LongPoint size) {
  if (size.v <= 0 || size.h <= 0) return;

  // Walk both blocks in the way that writes forwards through memory.
  if (std::abs(to.rowStep) == 1 && std::abs(to.columnStep) != 1) {
    // This happens at most once, as the destination's column step is 1 or -1 afterwards.
    return CopyRows(from.Transposed(), to.Transposed(), {size.h, size.v});
  }
  // Mirroring both planes keeps each sample paired with its place while the destination's step
  // becomes positive.
  if (to.columnStep < 0) return CopyRows(from.Mirrored(size.h), to.Mirrored(size.h), size);

  if (to.columnStep != 1) {
    CopyOneByOne(from, to, size);
  } else if (from.columnStep == 1) {
    for (int row = 0; row < size.v; ++row) std::memcpy(to.Row(row), from.Row(row), size.h);
  } else if (from.columnStep == -1) {
    CopyMirrored(from, to, size);
  } else if (from.rowStep == 1) {
    CopyTransposed(from, to, size);
  } else if (from.rowStep == -1) {
    // Turning both planes over gives the source the row step of 1 that CopyTransposed relies on,
    // and the destination's column step stays 1.
    CopyTransposed(from.UpsideDown(size.v), to.UpsideDown(size.v), size);
  } else {
    CopyOneByOne(from, to, size);
  }
}

void FillRows(Plane to, LongPoint size, uint8_t value) {
  // The plane is also passed as the input, but its samples are ignored.
  ChangeSamples(to, to, size, [value](uint8_t) { return value; });
}

ROW_ROUTINE void SwapRows(Plane a, Plane b, LongPoint size) {
  ForEachSample(
      size, [](uint8_t& first, uint8_t& second) { std::swap(first, second); }, a, b);
}

ROW_ROUTINE void InvertRows(Plane pixels, LongPoint size) {
  ChangeSamples(pixels, pixels, size, [](uint8_t sample) { return static_cast<uint8_t>(~sample); });
}

void MapRows(ConstPlane from, Plane to, LongPoint size, const MapTable& table) {
  LookUpEachSample(
      size, [&table](uint8_t in, uint8_t& out) { out = table[in]; }, from, to);
}

void MapWordRows(ConstPlane from, Plane to, LongPoint size, const MapTable& table) {
  for (int row = 0; row < size.v; ++row) {
    for (int column = 0; column < size.h; ++column) {
      const uint8_t* in = &from[{row, column}];
      const int sample = in[0] << 8 | in[1];
      const int below = sample / 257;
      const int rest = sample % 257;
      // As 65535 is 255 * 257, entries lie 257 apart. Sample 300 is 43 past entry 1, so entries 10
      // and 20 give 10 * 257 + 10 * 43 = 3000. A rest of 0 skips the next entry, which sample
      // 65535 doesn't have.
      const int mapped = table[below] * 257 + (rest == 0 ? 0 : (table[below + 1] - table[below]) * rest);
      uint8_t* out = &to[{row, column}];
      out[0] = static_cast<uint8_t>(mapped >> 8);
      out[1] = static_cast<uint8_t>(mapped);
    }
  }
}

void ReplicateTile(Plane pixels, LongPoint size, LongPoint patternSize) {
  const int patternRows = std::min(patternSize.v, size.v);
  // The finished part doubles each time: a pattern 3 wide fills 10 columns by copying 3, then 4.
  // No copy is wider than what is done, so source and destination never overlap, as CopyRows
  // demands. Both pattern sides must be positive, or doubling gets nowhere.
  for (int done = patternSize.h; done < size.h; done *= 2) {
    CopyRows(pixels, pixels.From({0, done}), {patternRows, std::min(done, size.h - done)});
  }
  for (int done = patternSize.v; done < size.v; done *= 2) {
    CopyRows(pixels, pixels.From({done, 0}), {std::min(done, size.v - done), size.h});
  }
}

ROW_ROUTINE std::optional<uint8_t> UniformRowsValue(ConstPlane from, LongPoint size) {
  // An empty block counts as uniform, with the value 0.
  if (size.v <= 0 || size.h <= 0) return 0;
  const uint8_t value = *from.data;
  for (int row = 0; row < size.v; ++row) {
    if (DifferingBits(from, row, size.h, value) != 0) return std::nullopt;
  }
  return value;
}

ROW_ROUTINE bool AreRowsBelowHalf(ConstPlane from, LongPoint size) {
  for (int row = 0; row < size.v; ++row) {
    // The OR of the samples reaches 128 exactly when one of them does.
    if (DifferingBits(from, row, size.h, 0) >= 128) return false;
  }
  return true;
}

ROW_ROUTINE LongRect GetBoundsNotEqualTo(ConstPlane from, LongPoint size, uint8_t value) {
  // The bounds start inside out, so the first row with a difference sets every side.
  LongRect bounds{size.v, size.h, 0, 0};
  for (int row = 0; row < size.v; ++row) {
    if (DifferingBits(from, row, size.h, value) == 0) continue;
    // Both scans stop at the bounds found so far, since columns within them can't widen the
    // result.
    int left = 0;
    while (left < bounds.left && from[{row, left}] == value) ++left;
    int right = size.h;
    while (right > bounds.right && from[{row, right - 1}] == value) --right;
    bounds = {std::min(bounds.top, row), left, row + 1, right};
  }
  // Without any difference the bounds are still inside out, and callers get a rectangle of zeros
  // instead.
  return bounds.IsEmpty() ? LongRect{} : bounds;
}

ROW_ROUTINE int64_t SumRows(ConstPlane from, LongPoint size) {
  int64_t sum = 0;
  ForEachSample(
      size, [&sum](uint8_t sample) { sum += sample; }, from);
  return sum;
}

}  // namespace rows
