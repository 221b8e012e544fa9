#pragma once

#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <span>
#include <vector>

#include "codes/foundation.h"
#include "codes/foundation/files.h"

// The failure code for a value of errno.
FailureCode TranslateSystemError(int error);

// An open file. Whatever goes wrong is a failure that names it. It has no position of its own, so several
// threads may read and write at once. A file that is to last is written through TFileReplacement.
class TDiskFile {
public:
  // Opens a file for reading. Folders, pipes and devices are refused.
  explicit TDiskFile(const std::filesystem::path& path);
  // An empty file to read and write. It has no name, so it is gone however the program ends.
  static TDiskFile NewScratchFile(const std::filesystem::path& folder);

  TDiskFile(TDiskFile&& other) noexcept;
  TDiskFile& operator=(TDiskFile&& other) noexcept;
  ~TDiskFile();

  // Empty for a scratch file.
  const std::filesystem::path& Path() const { return path_; }
  int64_t GetDataSize() const;

  // Fills all of `bytes`, or fails with kErrEndOfFile.
  void ReadData(int64_t position, std::span<uint8_t> bytes) const;
  // Answers how many bytes there were: fewer than asked only at the end of the file.
  size_t ReadUpTo(int64_t position, std::span<uint8_t> bytes) const;
  // Stores all of `bytes`, or fails.
  void WriteData(int64_t position, std::span<const uint8_t> bytes);
  // Growing really takes the room on the disk, or fails with kErrDiskFull and leaves the length as it was.
  void SetDataLength(int64_t length);
  // Gives the room of a part back to the disk, where the file system can do that. The part then reads as
  // zeros.
  void Vacate(int64_t position, int64_t length) noexcept;
  // Returns when all that was written is on the disk.
  void Flush();

private:
  friend class TFileReplacement;

  TDiskFile(int descriptor, std::filesystem::path path);
  void KeepDiskBusy(int64_t written);
  [[noreturn]] void Fail(FailureCode code) const;
  [[noreturn]] void FailWithErrno() const;

  int descriptor_;
  std::filesystem::path path_;
  bool isToLast_ = false;
  int64_t handedOver_ = 0;  // of what is to last, the disk is at work on so much
};

// For files that are known to be small.
std::vector<uint8_t> ReadFileContents(const std::filesystem::path& path);
