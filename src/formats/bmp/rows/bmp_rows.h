#pragma once

#include <cstdint>
#include <span>

#include "pixels/rows/plane.h"

namespace bmp {

// The bits of each pixel that the mask names, stretched to 255. A pixel is as many bytes as the column step
// says, the low one first.
void ExtractBitField(ConstPlane pixels, uint32_t mask, Plane to, LongPoint size);

// Unpacks runs of 4 or 8 bits into bytes. What they pass over is 0; what reaches beyond a row is cut.
class RunDecoder {
public:
  RunDecoder(std::span<const uint8_t> runs, int bits) : runs_(runs), bits_(bits) {}

  // False if the runs are cut short.
  bool ReadRow(std::span<uint8_t> row);

private:
  // Of the pixel with this index in a run or a literal.
  uint8_t ValueIn(uint8_t byte, int index) const;

  std::span<const uint8_t> runs_;
  int bits_;
  int64_t emptyRows_ = 0;
  size_t column_ = 0;
};

}  // namespace bmp
