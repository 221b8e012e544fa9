#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "core/geometry.h"

// Marks a row routine: the processor at hand picks the widest build of it when the program starts. That
// is before the thread sanitiser is ready for any code to run; and clang, which only builds the fuzz targets,
// would want the mark on every declaration.
#if defined(__x86_64__) && !defined(__SANITIZE_THREAD__) && !defined(__clang__)
#define ROW_ROUTINE [[gnu::target_clones("avx2", "default")]]
#else
#define ROW_ROUTINE
#endif

// Where the samples of a block of pixels lie. The block's size, {rows, columns}, travels beside it.
// Steps are in bytes and may be negative. A source may have a row step of 0: all its rows are the same.
template <typename Byte>
struct BasicPlane {
  Byte* data = nullptr;
  ptrdiff_t rowStep = 0;
  ptrdiff_t columnStep = 1;

  operator BasicPlane<const Byte>() const requires(!std::is_const_v<Byte>) {
    return {data, rowStep, columnStep};
  }

  Byte* Row(int row) const { return data + row * rowStep; }
  Byte& operator[](LongPoint at) const { return Row(at.v)[at.h * columnStep]; }

  // Other ways to walk the same samples.
  BasicPlane From(LongPoint corner) const { return {&(*this)[corner], rowStep, columnStep}; }
  BasicPlane Transposed() const { return {data, columnStep, rowStep}; }
  BasicPlane UpsideDown(int rows) const { return {Row(rows - 1), -rowStep, columnStep}; }
  BasicPlane Mirrored(int columns) const { return {data + (columns - 1) * columnStep, rowStep, -columnStep}; }
  // Every `step`th sample of every `step`th row.
  BasicPlane Sampled(int step) const { return {data, rowStep * step, columnStep * step}; }
  // The next interleaved channel, or the low bytes of 16-bit samples.
  BasicPlane Shifted(int bytes) const { return {data + bytes, rowStep, columnStep}; }
};

using Plane = BasicPlane<uint8_t>;
using ConstPlane = BasicPlane<const uint8_t>;

// The same for one-bit pixels. Bit 0 is the top bit of the first byte; a set bit is black.
template <typename Byte>
struct BasicBitPlane {
  Byte* data = nullptr;
  ptrdiff_t rowStep = 0;
  int bitOffset = 0;

  operator BasicBitPlane<const Byte>() const requires(!std::is_const_v<Byte>) {
    return {data, rowStep, bitOffset};
  }

  Byte* Row(int row) const { return data + row * rowStep; }
  BasicBitPlane From(LongPoint corner) const {
    const int bit = bitOffset + corner.h;
    return {Row(corner.v) + (bit >> 3), rowStep, bit & 7};
  }
  BasicBitPlane UpsideDown(int rows) const { return {Row(rows - 1), -rowStep, bitOffset}; }

  bool IsSet(LongPoint at) const {
    const BasicBitPlane pixel = From(at);
    return *pixel.data & (0x80 >> pixel.bitOffset);
  }
  void Put(LongPoint at, bool set) const {
    const BasicBitPlane pixel = From(at);
    const int bit = 0x80 >> pixel.bitOffset;
    *pixel.data = set ? *pixel.data | bit : *pixel.data & ~bit;
  }
};

using BitPlane = BasicBitPlane<uint8_t>;
using ConstBitPlane = BasicBitPlane<const uint8_t>;

// The new value for each old one.
using MapTable = std::array<uint8_t, 256>;
