#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "pixels/rows/convert_rows.h"

namespace rows {

// Upper-case digits, 32 bytes to a line. Each line begins with `prefix` and ends with CR LF.
std::string EncodeHexLines(std::span<const uint8_t> bytes, std::string_view prefix);

// From amounts of ink, where 0 is none, to a grey where 255 is white. `size` is {rows, columns}.
void CMYKGrayRows(const ConstColorPlanes& colors, ConstPlane black, Plane to, LongPoint size);

}  // namespace rows
