#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>

#include "jpeg/common/frame.h"
#include "jpeg/common/huffman.h"
#include "jpeg/header.h"

namespace jpeg {

// Reads and checks everything in a file but its coded data.
class MarkerReader {
public:
  // Reads up to the data of the first scan.
  explicit MarkerReader(std::span<const uint8_t> file);

  // The quantisers of a component are final once a scan has named it, and zero until they are defined.
  const Header& GetHeader() const { return header_; }
  const Frame& GetFrame() const { return frame_; }

  // The current scan. Every table that it needs exists.
  const Scan& GetScan() const { return scan_; }
  const TableSet<std::optional<HuffmanSpec>>& Huffman() const { return huffman_; }
  int RestartInterval() const { return restartInterval_; }
  std::span<const uint8_t> ScanData() const { return rest_; }  // runs on to the end of the file

  // Goes on behind the current scan, of whose data `unread` is left. False when the image is complete.
  bool NextScan(std::span<const uint8_t> unread);

private:
  class Fields;

  bool ReadUpToScan();
  Fields TakeSegment();
  void RequireStart() const;
  void ReadFrame(CodingMode mode);
  void SkipLineCount();
  void ReadHuffmanTables();
  void CheckTablesAgainstFrame() const;
  void ReadQuantisationTables();
  void ReadApplicationSegment(uint8_t marker);
  void ReadTransformMark(Fields fields);
  void ReadScan();
  ScanComponent ReadScanComponent(Fields& fields) const;
  void CheckScanTables() const;
  void CountVisits();
  bool HasEveryComponent() const;
  ColourTransform ChooseTransform() const;

  std::span<const uint8_t> rest_;
  bool started_ = false;
  bool scanned_ = false;
  Header header_;
  Frame frame_;
  Scan scan_;
  TableSet<std::optional<HuffmanSpec>> huffman_;
  std::array<std::optional<QuantisationTable>, kMaxTables> quantisation_;
  int restartInterval_ = 0;
  std::optional<int> markedTransform_;
  std::array<std::array<uint8_t, kBlockSize>, kMaxComponents> visits_{};  // scans, for each coefficient
};

}  // namespace jpeg
