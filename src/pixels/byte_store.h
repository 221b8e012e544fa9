#pragma once

#include <cstdint>
#include <span>

#include "pixels/store/tile_array.h"

// A large array of bytes, such as a colour table, that moves to the scratch files like image data. It
// starts as zeros. A range that reaches outside fails with kErrBadParameter.
class TByteStore {
public:
  explicit TByteStore(size_t size);

  size_t Size() const { return size_; }
  void Read(size_t offset, std::span<uint8_t> bytes) const;
  void Write(size_t offset, std::span<const uint8_t> bytes);
  void Fill(uint8_t value);

private:
  size_t size_;
  TTileArray pages_;
};
