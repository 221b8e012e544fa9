#pragma once

#include <cstdint>
#include <filesystem>
#include <span>
#include <vector>

// A new, empty folder that goes away with all it holds.
class TemporaryFolder {
public:
  TemporaryFolder();
  ~TemporaryFolder();
  TemporaryFolder(const TemporaryFolder&) = delete;
  TemporaryFolder& operator=(const TemporaryFolder&) = delete;

  const std::filesystem::path& Path() const { return path_; }
  std::filesystem::path operator/(const std::filesystem::path& name) const { return path_ / name; }

private:
  std::filesystem::path path_;
};

// Plain file access that does not go through the code under test. Both throw when they fail.
std::vector<uint8_t> BytesOfFile(const std::filesystem::path& path);
void PutFile(const std::filesystem::path& path, std::span<const uint8_t> bytes);
