#pragma once

#include <sane/sane.h>

#include <cstdint>
#include <span>
#include <vector>

// Turns the bytes of one frame into rows with a byte for each sample, in which 0 is black.
class RowUnpacker {
public:
  // Throws scan::Trouble::kStrangeData for a kind of frame that it does not know, or sizes that can't be.
  explicit RowUnpacker(const SANE_Parameters& frame);

  int ChannelsOfSheet() const { return frame_.format == SANE_FRAME_GRAY ? 1 : 3; }
  int FirstChannel() const { return frame_.format >= SANE_FRAME_RED ? frame_.format - SANE_FRAME_RED : 0; }
  int Channels() const { return frame_.format == SANE_FRAME_RGB ? 3 : 1; }

  // Answers the rows that these bytes complete.
  std::vector<uint8_t> Take(std::span<const uint8_t> bytes);

private:
  void UnpackRow(const uint8_t* row, uint8_t* samples) const;
  void UnpackBits(const uint8_t* row, uint8_t* samples) const;
  int SamplesInRow() const { return frame_.pixels_per_line * Channels(); }

  SANE_Parameters frame_;
  std::vector<uint8_t> pending_;
};
