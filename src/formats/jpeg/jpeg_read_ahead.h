#pragma once

#include <filesystem>
#include <future>
#include <memory>
#include <span>
#include <stop_token>

#include "document/formats/jpeg_streams.h"

class TDiskFile;

// Fills the memory from the start of the file. It is read and not mapped: a memory card that is pulled out must
// be a failure, not a crash.
void ReadIntoMemory(const TDiskFile& file, std::span<uint8_t> memory);

// A JPEG file in memory, its bits decoded as far as the codec does that without a place for the pixels.
struct PreparedJPEG {
  explicit PreparedJPEG(const TDiskFile& file);

  std::filesystem::file_time_type fileTime;
  size_t size;
  std::unique_ptr<uint8_t[]> bytes;
  TJPEGInputStream stream;
};

// While the program starts, another core can already work on the photo that it is started with. Whoever reads
// that file while this object lives is given what is done. There is one such object at a time, and a file that is
// no sound JPEG is left to those who will report it.
class JPEGReadAhead {
public:
  explicit JPEGReadAhead(const std::filesystem::path& file);
  ~JPEGReadAhead();
  JPEGReadAhead(const JPEGReadAhead&) = delete;
  JPEGReadAhead& operator=(const JPEGReadAhead&) = delete;

  // Null unless the work was on this file, as it is now.
  static std::unique_ptr<PreparedJPEG> Take(const TDiskFile& file);

private:
  std::filesystem::path file_;
  std::stop_source stop_;
  std::future<std::unique_ptr<PreparedJPEG>> work_;
};
