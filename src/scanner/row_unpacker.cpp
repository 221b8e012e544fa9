#include "scanner/row_unpacker.h"

#include <cstring>

#include "scanner/scan_protocol.h"

namespace {

// In bytes. A byte of line art becomes eight, and a reply must hold such a row and one read more.
constexpr int kLongestRow = scan::kLargestRowsReply / 16;

}  // namespace

RowUnpacker::RowUnpacker(const SANE_Parameters& frame) : frame_(frame) {
  const bool isKnown =
      frame.format <= SANE_FRAME_BLUE && (frame.depth == 1 || frame.depth == 8 || frame.depth == 16);
  if (!isKnown || frame.pixels_per_line <= 0) throw scan::Trouble::kStrangeData;
  const int64_t needed = (int64_t{frame.pixels_per_line} * frame.depth + 7) / 8 * Channels();
  if (frame.bytes_per_line < needed || frame.bytes_per_line > kLongestRow) throw scan::Trouble::kStrangeData;
}

std::vector<uint8_t> RowUnpacker::Take(std::span<const uint8_t> bytes) {
  pending_.insert(pending_.end(), bytes.begin(), bytes.end());
  const size_t rows = pending_.size() / frame_.bytes_per_line;
  std::vector<uint8_t> samples(rows * SamplesInRow());
  for (size_t row = 0; row < rows; ++row)
    UnpackRow(&pending_[row * frame_.bytes_per_line], &samples[row * SamplesInRow()]);
  pending_.erase(pending_.begin(), pending_.begin() + rows * frame_.bytes_per_line);
  return samples;
}

void RowUnpacker::UnpackRow(const uint8_t* row, uint8_t* samples) const {
  if (frame_.depth == 1) return UnpackBits(row, samples);
  const int count = SamplesInRow();
  if (frame_.depth == 8) {
    std::memcpy(samples, row, count);
    return;
  }
  for (int at = 0; at < count; ++at) {
    uint16_t sample;  // in this computer's order
    std::memcpy(&sample, row + 2 * at, sizeof sample);
    samples[at] = static_cast<uint8_t>((sample + 128) / 257);
  }
}

// Colours take turns by whole bytes. A set bit is black in grey, but bright in colour.
void RowUnpacker::UnpackBits(const uint8_t* row, uint8_t* samples) const {
  const bool setIsBright = frame_.format != SANE_FRAME_GRAY;
  const int channels = Channels();
  for (int pixel = 0; pixel < frame_.pixels_per_line; ++pixel) {
    for (int channel = 0; channel < channels; ++channel) {
      const bool isSet = row[pixel / 8 * channels + channel] & (0x80 >> pixel % 8);
      *samples++ = isSet == setIsBright ? 255 : 0;
    }
  }
}
