#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "pixels/rows/plane.h"

namespace tif {

// The one-dimensional Huffman coding of T.4, without codes for the end of a line: each row starts on a whole
// byte. Answers how many bytes that took; nothing if they are damaged or end too early.
std::optional<size_t> DecodeCCITTRows(std::span<const uint8_t> packed, BitPlane to, LongPoint size);

}  // namespace tif
