#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>

#include "jpeg/common/block_store.h"
#include "jpeg/common/frame.h"
#include "jpeg/decoding/bit_reader.h"
#include "jpeg/decoding/huffman_decoder.h"
#include "jpeg/decoding/marker_reader.h"

namespace jpeg {

// Quantised coefficients: all 64 of each block, or only its DC value.
using CoefficientStore = BlockStore<int16_t>;

// Decodes the current scan of `markers` into a store, a row of its MCUs at a time.
class ScanDecoder {
public:
  // A store of DC values takes no progressive AC scan.
  ScanDecoder(const MarkerReader& markers, CoefficientStore& store);

  int NextRow() const { return mcu_ / layout_.mcuColumns; }
  bool IsDone() const { return NextRow() == layout_.mcuRows; }
  // Writes only coefficients that are not zero.
  void DecodeRow();

  // What an MCU of a sequential scan starts from. Another decoder of that scan can go on there.
  struct Place {
    int mcu = 0;  // counted through the whole scan
    BitReader::Place data;
    int mcusToRestart = 0;
    std::array<int16_t, kMaxComponents> predictions{};
  };
  Place GetPlace() { return {mcu_, reader_.PlaceOf(cursor_), mcusToRestart_, predictions_}; }
  void GoTo(const Place& place);
  // From a place that is not behind the start of that row.
  void GoToRow(int row, const Place& place);
  void SkipMcus(int count);

  std::span<const uint8_t> Unread() const { return reader_.Unread(); }

private:
  // Each answers whether the data made sense.
  using BlockDecoder = bool (ScanDecoder::*)(BitCursor&, const ScanComponent&, int16_t* block);
  bool WholeBlock(BitCursor& cursor, const ScanComponent& component, int16_t* block);
  bool DcOfWholeBlock(BitCursor& cursor, const ScanComponent& component, int16_t* block);
  bool FirstDc(BitCursor& cursor, const ScanComponent& component, int16_t* block);
  bool RefineDc(BitCursor& cursor, const ScanComponent& component, int16_t* block);
  bool FirstAc(BitCursor& cursor, const ScanComponent& component, int16_t* block);
  bool RefineAc(BitCursor& cursor, const ScanComponent& component, int16_t* block);

  template <BlockDecoder kDecodeBlock>
  void DecodeMcus(std::span<const CoefficientStore::Track> tracks, int count);
  template <BlockDecoder kDecodeBlock>
  void DecodeRowWith();

  Scan scan_;
  ScanLayout layout_;
  CoefficientStore& store_;
  CoefficientSet (*findNonZero_)(const int16_t*);
  TableSet<std::optional<HuffmanDecoder>> tables_;
  BitReader reader_;
  BitCursor cursor_;
  int mcu_ = 0;  // the next one
  int restartInterval_;
  int mcusToRestart_;
  std::array<int16_t, kMaxComponents> predictions_{};
  int endedBlocks_ = 0;  // how many of the coming blocks have no new coefficient in the band
};

}  // namespace jpeg
