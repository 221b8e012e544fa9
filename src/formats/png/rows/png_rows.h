#pragma once

#include <cstdint>
#include <span>

#include "pixels/rows/plane.h"

namespace png {

// What each byte of a row is stored as the difference from.
enum class Filter : uint8_t { kNone, kLeft, kAbove, kAverage, kPaeth };

// The rows are equally long; `step` is the bytes in a pixel, and at least 1.
void ApplyPaethFilter(std::span<const uint8_t> row, const uint8_t* above, int step, uint8_t* to);
// False for a filter that does not exist.
bool UndoFilter(Filter filter, std::span<uint8_t> row, const uint8_t* above, int step);

// 0 where a pixel has the bytes of `key`, else 255.
void TransparencyFromKey(ConstPlane pixels, std::span<const uint8_t> key, Plane to, LongPoint size);

}  // namespace png
