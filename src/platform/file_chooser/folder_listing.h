#pragma once

#include <filesystem>
#include <optional>
#include <vector>

namespace platform {

struct FolderEntry {
  std::filesystem::path name;
  bool isFolder = false;
};

enum class FolderOrder { kByName, kNewestFirst };

// The folders, then the files. Names are in the order that people expect: whatever the case, and "photo 9"
// before "photo 10"; only files are sorted by date. Hidden ones are left out. Nothing if the folder can't be
// read. Safe on any thread.
using FolderListing = std::optional<std::vector<FolderEntry>>;
FolderListing ListFolderForChooser(const std::filesystem::path& folder, FolderOrder order);

}  // namespace platform
