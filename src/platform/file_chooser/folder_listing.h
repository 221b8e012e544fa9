#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <vector>

namespace platform {

struct FolderEntry {
  std::filesystem::path name;
  bool isFolder = false;
};

// The folders, then the files that are wanted, each in the order that people expect: whatever the case, and
// "photo 9" before "photo 10". Hidden names are left out. Nothing if the folder can't be read.
std::optional<std::vector<FolderEntry>> ListFolderForChooser(
    const std::filesystem::path& folder, const std::function<bool(const std::filesystem::path&)>& wantsFile);

}  // namespace platform
