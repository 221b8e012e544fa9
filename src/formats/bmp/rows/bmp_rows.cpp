/*
 * Unpacks the two codings of BMP pixels that need work on bits. ExtractBitField handles a whole
 * band at once, while RunDecoder is asked for one row after another in file order and remembers
 * between calls where in the runs and in the row it stands.
 */
#include "formats/bmp/rows/bmp_rows.h"

#include <algorithm>
#include <bit>
#include <limits>

#include "pixels/rows/byte_rows.h"

namespace bmp {
namespace {

// What follows a count of 0. Any other value is the length of a literal.
enum Escape { kEndOfRow, kEndOfPicture, kMove };

}  // namespace

void ExtractBitField(ConstPlane pixels, uint32_t mask, Plane to, LongPoint size) {
  // Must leave here, since a mask of 0 would lead to a shift by 32, which is undefined.
  if (mask == 0) return rows::FillRows(to, size, 0);
  const int toTop = std::countl_zero(mask);
  const int width = 32 - toTop - std::countr_zero(mask);
  for (LongPoint at; at.v < size.v; ++at.v) {
    for (at.h = 0; at.h < size.h; ++at.h) {
      uint32_t pixel = 0;
      for (int byte = 0; byte < pixels.columnStep; ++byte) pixel |= uint32_t{(&pixels[at])[byte]} << 8 * byte;
      uint32_t value = (pixel & mask) << toTop >> 24;
      // Repeats the field downward until 8 bits are full, so the highest value becomes 255. Five
      // bits 10110 become 10110101, and a single 1 grows to 11, 1111 and 11111111.
      for (int filled = width; filled < 8; filled *= 2) value |= value >> filled;
      to[at] = static_cast<uint8_t>(value);
    }
  }
}

uint8_t RunDecoder::ValueIn(uint8_t byte, int index) const {
  if (bits_ == 8) return byte;
  return index % 2 == 0 ? byte >> 4 : byte & 15;
}

bool RunDecoder::ReadRow(std::span<uint8_t> row) {
  std::ranges::fill(row, 0);
  if (emptyRows_ > 0) {
    --emptyRows_;
    return true;
  }
  const auto put = [&](uint8_t value) {
    // Pixels beyond the row are dropped, but their run is still consumed.
    if (column_ < row.size()) row[column_++] = value;
  };
  while (runs_.size() >= 2) {
    const uint8_t count = runs_[0], value = runs_[1];
    runs_ = runs_.subspan(2);
    if (count > 0) {
      for (int i = 0; i < count; ++i) put(ValueIn(value, i));
    } else if (value == kEndOfRow || value == kEndOfPicture) {
      // The rows that remain are then answered as empty without a look at the runs.
      if (value == kEndOfPicture) emptyRows_ = std::numeric_limits<int64_t>::max();
      column_ = 0;
      return true;
    } else if (value == kMove) {
      if (runs_.size() < 2) return false;
      column_ += runs_[0];
      const int down = runs_[1];
      runs_ = runs_.subspan(2);
      if (down == 0) continue;
      // A move of 2 down ends this row and leaves one empty. The column is kept, as the move goes
      // on there in the row after.
      emptyRows_ = down - 1;
      return true;
    } else {
      // Literals fill whole pairs of bytes: 3 values of 4 bits take 2 bytes, 5 values of 8 bits
      // take 6.
      const size_t bytes = (value * bits_ + 15) / 16 * 2;
      if (runs_.size() < bytes) return false;
      for (int i = 0; i < value; ++i) put(ValueIn(runs_[i * bits_ / 8], i));
      runs_ = runs_.subspan(bytes);
    }
  }
  // The last row needs no mark at its end.
  const bool isWhole = column_ >= row.size();
  column_ = 0;
  return isWhole;
}

}  // namespace bmp
