#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "formats/tiff/rows/lzw.h"
#include "formats/tiff/tags.h"
#include "pixels/flat_buffer.h"

namespace tif {

// How the rows of a strip or a tile are stored.
struct StripCoding {
  int64_t RowBytes() const { return (int64_t{bits} * samples * columns + 7) / 8; }
  bool IsSupported() const;

  Compression compression = Compression::kNone;
  Predictor predictor = Predictor::kNone;
  SampleOrder order = SampleOrder::kHighByteFirst;
  int bits = 1;
  int samples = 1;  // that lie side by side
  int columns = 0;
};

// Unpacks one strip after the other, each in as many helpings of whole rows as the caller likes.
class StripDecoder {
public:
  // The coding is a supported one.
  explicit StripDecoder(const StripCoding& coding) : coding_(coding) {}

  void StartStrip();
  // No sound strip needs more for so many bytes of rows.
  int64_t MostPackedBytes(int64_t plainBytes) const;
  // Answers how many of the packed bytes it took: the next helping starts behind them. Damage is a failure.
  size_t DecodeTIFFStrip(std::span<const uint8_t> packed, std::span<uint8_t> to);

private:
  std::optional<size_t> Unpack(std::span<const uint8_t> packed, std::span<uint8_t> to, LongPoint size);

  StripCoding coding_;
  LZWDecoder lzw_;
  bool isAtStart_ = true;
};

}  // namespace tif
