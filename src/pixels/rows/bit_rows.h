#pragma once

#include "pixels/rows/plane.h"

// Blocks of one-bit pixels. `size` is {rows, columns}. Bits outside the block keep their values, and
// source and destination must not overlap.
namespace rows {

void CopyBitRows(ConstBitPlane from, BitPlane to, LongPoint size);
// Every byte of the block becomes `bits`, as far as it belongs to the block.
void FillBitRows(BitPlane to, LongPoint size, uint8_t bits);
void InvertBitRows(BitPlane pixels, LongPoint size);

// A set bit is 0 and a clear one 255; samples below 128 set the bit.
void ExpandBitsToBytes(ConstBitPlane from, Plane to, LongPoint size);
void ThresholdBytesToBits(ConstPlane from, BitPlane to, LongPoint size);

// These make a square of `factor` by `factor` bits of each bit or sample. `size` is the source's.
void ZoomBitRows(ConstBitPlane from, BitPlane to, LongPoint size, int factor);
// Sets the bits of samples that are at least `least`, and clears the others.
void ZoomMaskToBits(ConstPlane mask, BitPlane to, LongPoint size, int factor, uint8_t least);
// Clears the bits of samples from `least` to `most`, and leaves the others as they are.
void ClearZoomedBits(ConstPlane from, BitPlane to, LongPoint size, int factor, uint8_t least, uint8_t most);

}  // namespace rows
