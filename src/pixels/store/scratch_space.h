#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <span>
#include <vector>

enum class Compression { kOff, kWhereItPays };

// Keeps pages in nameless files, which the system takes back however the program ends. The second
// folder gets what the first has no room for. Any thread may call it.
class TScratchSpace {
public:
  // Where a page was put.
  struct Place {
    int file = 0;
    int64_t slot = 0;
    size_t storedSize = 0;  // less than the page's size when it is compressed
    size_t checksum = 0;
  };

  // No file is made before the first page is written.
  TScratchSpace(const std::vector<std::filesystem::path>& folders, Compression compression);
  ~TScratchSpace();

  // Fails with kErrScratchFull, kErrSecondScratchFull or kErrScratchWrite, and then holds nothing more.
  Place Write(std::span<const uint8_t> page);
  // Fails with kErrScratchRead unless exactly what was written comes back.
  void Read(const Place& place, std::span<uint8_t> page) const;
  void Release(const Place& place) noexcept;

  int64_t PageCount() const;
  int64_t FreeBytes() const;

private:
  class File;

  std::vector<std::unique_ptr<File>> files_;
  Compression compression_;
};
