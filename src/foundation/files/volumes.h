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

// Folders for scratch files, one on each disk of this computer, with the most room first. The network
// follows, and last comes what lies in memory, as the usual temporary folder often does: it is just what
// scratch files are to spare.
std::vector<std::filesystem::path> ListScratchFolders();
// The best of them: for scratch files, unless the user chose a volume.
std::filesystem::path GetScratchFolder();
// A folder on that volume in which scratch files can be made, if there is one.
std::optional<std::filesystem::path> GetScratchFolderOn(const std::filesystem::path& volume);
