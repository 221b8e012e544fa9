#pragma once

#include "pixels/rows/plane.h"

// Blocks of one-bit pixels. `size` is {rows, columns}. Bits outside the block keep their values, and
// source and destination must not overlap.
namespace rows {

void CopyBitRows(ConstBitPlane from, BitPlane to, LongPoint size);
// Every byte of the block becomes `bits`, as far as it belongs to the block.
void FillBitRows(BitPlane to, LongPoint size, uint8_t bits);
void InvertBitRows(BitPlane pixels, LongPoint size);
void MirrorBitRows(BitPlane pixels, LongPoint size);
void FlipBitRows(BitPlane pixels, LongPoint size);
// `size` is the destination's: its rows are the source's columns.
void TransposeBitRows(ConstBitPlane from, BitPlane to, LongPoint size);

// A set bit is 0 and a clear one 255; samples below 128 set the bit.
void ExpandBitsToBytes(ConstBitPlane from, Plane to, LongPoint size);
void ThresholdBytesToBits(ConstPlane from, BitPlane to, LongPoint size);
int64_t SumBitRowsAsBytes(ConstBitPlane from, LongPoint size);

}  // namespace rows
