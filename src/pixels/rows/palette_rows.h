#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "pixels/rows/convert_rows.h"
#include "pixels/rows/plane.h"

// Choosing a palette for an image, and finding its pixels in it. A palette is a ColorTables.
namespace rows {

// Every colour of an image, as long as they fit into a palette. White and black are always there, first and
// last.
class ExactPalette {
public:
  // The number of colours so far; nothing from the moment they are too many.
  std::optional<int> CollectExactColors(const ConstColorPlanes& from, LongPoint size);
  // These two need all colours to have fitted. Unused entries are black.
  ColorTables WriteExactPalette() const;
  void MapToExactPalette(const ConstColorPlanes& from, Plane to, LongPoint size) const;

private:
  std::vector<uint32_t> colors_{0xFFFFFF, 0};  // descending
};

// The colours, in cells of 8 by 8 by 8.
inline constexpr int kColorCells = 32 * 32 * 32;

constexpr int ColorCell(uint8_t red, uint8_t green, uint8_t blue) {
  return (red >> 3) << 10 | (green >> 3) << 5 | blue >> 3;
}

// For each cell, an entry of the palette that is near.
using InverseColorTable = std::array<uint8_t, kColorCells>;
InverseColorTable BuildInverseColorTable(const ColorTables& palette);
void MapThroughInverseTable(const ConstColorPlanes& from, Plane to, LongPoint size,
                            const InverseColorTable& inverse);

using ColorHistogram = std::array<uint64_t, kColorCells>;
// Counts the pixels whose mask is at least 128; all of them when the mask has no data.
void AccumulateColorHistogram(const ConstColorPlanes& from, ConstPlane mask, LongPoint size,
                              uint32_t increment, ColorHistogram& counts);
// White, then up to `colorCount` - 2 colours by median cut in the order of their hues, then black.
ColorTables BuildAdaptivePalette(const ColorHistogram& counts, int colorCount);

}  // namespace rows
