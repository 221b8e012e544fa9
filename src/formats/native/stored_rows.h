#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "formats/native/file_layout.h"
#include "pixels/pixel_buffer.h"

class TByteReader;
class TDiskFile;

namespace native {

// Where the rows of a rectangle lie in a file, one after the other.
struct StoredRows {
  int64_t Size() const;

  LongRect rect;
  int depth = 8;
  std::vector<uint16_t> packedSizes = {};  // one for each row; none if they are raw
  int64_t position = 0;
};

// Reads a compression word and the sizes that follow it, for rectangles whose rows share one table. They
// have no position yet.
std::vector<StoredRows> ReadRowTable(TByteReader& reader, std::span<const LongRect> rects, int depth);
// Notes that the rows start at the reader, and passes over them. Rows that are not all there before `end`, or
// are too short to fill their rectangle, are refused.
void PlaceRows(StoredRows& rows, TByteReader& reader, int64_t end);

// Rows and the channel that they come from or go to.
struct RowTransfer {
  StoredRows* rows;
  PixelBufferRef channel;
};

// These work on all cores and show progress.

// False if packed rows were damaged; the others have been read all the same.
bool ReadRows(const TDiskFile& file, std::span<const RowTransfer> transfers);
// Gives the rows the sizes that they would have if they were packed.
void MeasureRows(std::span<const RowTransfer> transfers);
void WriteRows(TDiskFile& file, std::span<const RowTransfer> transfers);

}  // namespace native
