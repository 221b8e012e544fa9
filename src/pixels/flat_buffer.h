#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "pixels/pixel_buffer.h"
#include "pixels/rows/plane.h"
#include "pixels/store/virtual_memory.h"

// Moves between tiles and contiguous memory. `area` is the part of the buffer that the plane stands for;
// the plane's steps interleave, transpose and mirror. Large areas use all cores.

// What a load does with the part of the area that lies outside the buffer.
struct OutsideMode {
  enum Kind { kUntouched, kRepeatEdge, kFill };

  static OutsideMode Fill(uint8_t value) { return {kFill, value}; }

  Kind kind = kUntouched;
  uint8_t value = 0;
};

// Of 16-bit samples in the plane, which take two bytes at each column step.
enum class SampleOrder { kHighByteFirst, kLowByteFirst };

// One-bit pixels arrive as bytes: 0 for a set bit, 255 for a clear one.
void LoadPlaneFromPixelBuffer(const TPixelBuffer& buffer, const LongRect& area, Plane to,
                              OutsideMode outside = {}, SampleOrder order = SampleOrder::kHighByteFirst);
// An 8-bit tile that gets one value all over becomes uniform.
void StorePlaneInPixelBuffer(TPixelBuffer& buffer, const LongRect& area, ConstPlane from,
                             SampleOrder order = SampleOrder::kHighByteFirst);

// One-bit buffers as they are.
void LoadPlaneFromPixelBuffer(const TPixelBuffer& buffer, const LongRect& area, BitPlane to);
void StorePlaneInPixelBuffer(TPixelBuffer& buffer, const LongRect& area, ConstBitPlane from);

// The largest block that one step of work should ask for. It does not follow the free memory, so that no
// result does.
constexpr int64_t GetMaxTempBufferSize() {
  return 0xFEFC00;
}
// How many rows such a block has room for, at least one.
int CountRowsThatFit(int64_t rowBytes, int64_t mostBytes = GetMaxTempBufferSize());

// A large block of memory that counts against the budget. Its bytes start undefined.
class TTempBuffer {
public:
  explicit TTempBuffer(int64_t size);

  std::span<uint8_t> Bytes() const { return {bytes_.get(), size_}; }

private:
  TMemoryCharge charge_;
  size_t size_;
  std::unique_ptr<uint8_t[]> bytes_;
};

// A contiguous rectangle of pixels, laid out like a tile of the same depth. Its pixels start undefined.
class TFlatPixelBuffer {
public:
  explicit TFlatPixelBuffer(const LongRect& bounds, int depth = 8);

  const LongRect& Bounds() const { return bounds_; }
  // Uses the same memory for another rectangle, which must not be larger in either direction.
  void SetBounds(const LongRect& bounds);

  Plane Pixels() const;
  Plane PixelsAt(LongPoint point) const { return Pixels().From(point - bounds_.TopLeft()); }
  BitPlane Bits() const { return {memory_.Bytes().data(), rowBytes_}; }
  void Fill(uint8_t value);

  // The buffer has the same depth. One-bit pixels outside it can be filled, but not repeated.
  void LoadFrom(const TPixelBuffer& buffer, OutsideMode outside = {});
  void StoreInto(TPixelBuffer& buffer) const;

private:
  LongRect bounds_;
  LongPoint largestSize_;
  int depth_;
  ptrdiff_t rowBytes_;
  TTempBuffer memory_;
};
