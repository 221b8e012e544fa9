#pragma once

#include <cstddef>

enum class ByteOrder { kBigEndian, kLittleEndian };

// Where the byte with this index belongs in a number of `size` bytes.
constexpr size_t ShiftOfByte(size_t index, size_t size, ByteOrder order) {
  return 8 * (order == ByteOrder::kBigEndian ? size - 1 - index : index);
}
