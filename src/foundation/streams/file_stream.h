#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "foundation/streams/data_stream.h"

class TDiskFile;

// Reads ahead and writes behind, so a write may fail at any later call up to Flush. The file must outlive
// the stream, and nobody else may write to it meanwhile.
class TBufferedFileStream final : public TDataStream {
public:
  explicit TBufferedFileStream(TDiskFile& file);

  int64_t GetLength() const override { return length_; }
  void Flush() override;

private:
  void ReadAt(int64_t position, std::span<uint8_t> bytes) override;
  void WriteAt(int64_t position, std::span<const uint8_t> bytes) override;

  TDiskFile& file_;
  int64_t length_;
  std::vector<uint8_t> window_;  // the stream's bytes from windowStart_ on
  int64_t windowStart_ = 0;
  bool windowIsUnwritten_ = false;
};

// For a few looks at a file, each of which goes to the disk. The file must outlive the stream.
class TReadOnlyFileStream final : public TDataStream {
public:
  explicit TReadOnlyFileStream(const TDiskFile& file);

  int64_t GetLength() const override { return length_; }

private:
  void ReadAt(int64_t position, std::span<uint8_t> bytes) override;
  void WriteAt(int64_t position, std::span<const uint8_t> bytes) override;

  const TDiskFile& file_;
  int64_t length_;
};
