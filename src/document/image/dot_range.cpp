/*
 * Converts ink values from one black-to-white range to another through a 256-entry table.
 */
#include "document/image/dot_range.h"

#include <algorithm>

#include "document/image/image_document.h"

DotRange DotRangeOf(const TImageDocument& document) {
  if (document.Mode() != ImageMode::kCMYK) return {};
  return document.Properties().dotRange.value_or(DotRange{});
}

MapTable TableBetweenDotRanges(DotRange from, DotRange to) {
  const int span = from.white - from.black;
  MapTable table;
  for (int value = 0; value < 256; ++value) {
    const int above = std::clamp(value - from.black, 0, span);
    // Half of span rounds to the nearest: 110 from 10..210 into 0..255 gives (25500 + 100) / 200 =
    // 128.
    table[value] = static_cast<uint8_t>(to.black + (above * (to.white - to.black) + span / 2) / span);
  }
  return table;
}
