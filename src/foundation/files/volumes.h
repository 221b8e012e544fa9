#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <vector>

struct DiskSpace {
  int64_t freeBytes = 0;  // what this user may still fill
  int64_t totalBytes = 0;
};

// Of the volume that holds `path`, which must exist.
std::optional<DiskSpace> GetDiskSpace(const std::filesystem::path& path);

struct Volume {
  enum class Kind { kFixed, kRemovable, kNetwork, kOptical };

  std::filesystem::path mountPoint;
  Kind kind = Kind::kFixed;
};

// The mounted volumes that hold people's files, the root first.
std::vector<Volume> ListVolumes();
// Those that the user may choose for scratch files.
std::vector<Volume> ListScratchVolumes();

// Where scratch files go unless the user chose a volume: where TEMP or TMPDIR says, or else on a disk,
// because the usual temporary folder is often memory, which is just what scratch files are to spare.
std::filesystem::path GetScratchFolder();
// A folder on that volume in which scratch files can be made, if there is one.
std::optional<std::filesystem::path> GetScratchFolderOn(const std::filesystem::path& volume);
