#pragma once

#include <cstdint>
#include <filesystem>
#include <span>

// The bytes of a file without a copy of them. Only for the program's own files: one that is cut short
// meanwhile ends the process. It may be replaced.
class MappedFile {
public:
  explicit MappedFile(const std::filesystem::path& path);
  ~MappedFile();
  MappedFile(const MappedFile&) = delete;
  MappedFile& operator=(const MappedFile&) = delete;

  std::span<const uint8_t> Bytes() const { return bytes_; }

private:
  std::span<uint8_t> bytes_;
};
