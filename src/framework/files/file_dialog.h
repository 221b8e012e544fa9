#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "framework/files/file_type_item.h"
#include "platform/file_chooser/request.h"

struct FileDialogRequest {
  platform::ChooserMode mode = platform::ChooserMode::kOpenOne;
  std::string title;
  std::vector<FileTypeItem> types = {};
  size_t type = 0;
  // A short line on what a file of that type is good for, or is not. It may be empty.
  std::function<std::string(size_t type)> hint = {};
  // The file or folder to start with. Without a folder that exists, the dialog starts where the last one
  // ended.
  std::filesystem::path path = {};
  std::vector<platform::ChooserOption> options = {};
  std::optional<platform::ChooserAlbums> albums = {};
  // Leaves out of the list, and refuses, files that the type alone would offer.
  std::function<bool(const std::filesystem::path&)> offers = {};
  // For photos. They outlive the dialog.
  platform::ChooserPictures* pictures = nullptr;
  // Fails for a name that can't be saved under. The user is told, and can choose another.
  std::function<void(const std::filesystem::path&)> check = {};
};

// Cancelling is a silent failure. Files to open exist, and for a single one the answered type is the one that
// includes it. A name to save under has its type's extension, and is free or may be replaced.
platform::FileChoice RunFileDialog(const FileDialogRequest& request);

// "900 bytes", "2 KB", "1.4 MB".
std::string FileSizeText(int64_t bytes);
