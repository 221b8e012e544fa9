#pragma once

#include <optional>

#include "pixels/rows/plane.h"

// Moving, filling and examining blocks of 8-bit samples. `size` is {rows, columns}; any steps will do.
namespace rows {

// The blocks must not overlap. With a transposed or mirrored plane this turns and flips.
void CopyRows(ConstPlane from, Plane to, LongPoint size);
void FillRows(Plane to, LongPoint size, uint8_t value);
void SwapRows(Plane a, Plane b, LongPoint size);
void InvertRows(Plane pixels, LongPoint size);
// `from` and `to` may be the same block.
void MapRows(ConstPlane from, Plane to, LongPoint size, const MapTable& table);
// For 16-bit samples, high byte first: interpolates between the table's entries.
void MapWordRows(ConstPlane from, Plane to, LongPoint size, const MapTable& table);
// Repeats the pattern that stands in the top left corner over the whole block.
void ReplicateTile(Plane pixels, LongPoint size, LongPoint patternSize);

// The value that all samples have, if there is one.
std::optional<uint8_t> UniformRowsValue(ConstPlane from, LongPoint size);
bool AreRowsBelowHalf(ConstPlane from, LongPoint size);
// In rows and columns of the block; empty when every sample has that value.
LongRect GetBoundsNotEqualTo(ConstPlane from, LongPoint size, uint8_t value);

int64_t SumRows(ConstPlane from, LongPoint size);

}  // namespace rows
