#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "jpeg/band.h"
#include "jpeg/header.h"

namespace jpeg {

// Needs the file only up to its first scan, and allocates nothing for pixels.
Header ReadHeader(std::span<const uint8_t> file);

enum class Scale {
  kFull,
  kEighth,  // one pixel for every 8 x 8, their average: much quicker, for previews
};

// Decodes one image from top to bottom. Whatever is wrong with the file ends in a failure of codes/jpeg.h.
class Decoder {
public:
  // `file` must outlive the decoder. A file that is too short for the size it claims fails here already, so
  // make the decoder before the memory for its pixels.
  explicit Decoder(std::span<const uint8_t> file, Scale scale = Scale::kFull, Poll poll = {});
  ~Decoder();

  // Segments that stand between scans join it with the first band.
  const Header& GetHeader() const;

  // The size of what ReadBand hands out.
  int Columns() const;
  int Rows() const;

  // For a thread that has time before there is a place for the pixels: finds out where each row of the image
  // starts in the data, which ReadBand then needn't.
  void Prepare();

  // Fills `tiles` with the next `rows` rows; any number will do, but few at a time are slow. Another core
  // reads ahead while the caller is busy. A file with several scans is read whole by the first call, which
  // polls meanwhile. After a failure every further call fails alike.
  void ReadBand(std::span<const Tile> tiles, int rows);

private:
  class Pipeline;
  std::unique_ptr<Pipeline> pipeline_;
};

}  // namespace jpeg
