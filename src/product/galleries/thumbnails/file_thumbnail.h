#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "platform/image.h"

// What a list shows in one cell.
struct ThumbEntry {
  std::filesystem::path file;
  std::string name;
  std::filesystem::path picture = {};  // another file that stands for it

  const std::filesystem::path& PictureFile() const { return picture.empty() ? file : picture; }

  friend bool operator==(const ThumbEntry&, const ThumbEntry&) = default;
};

// Without its folder and its extension.
std::string GetDisplayName(const std::filesystem::path& file);

enum class EntryOrder { kByName, kNewestFirst };

// Those whose name promises a photo, but for hidden ones. None if the folder can't be read.
std::vector<ThumbEntry> ListPhotosOfFolder(const std::filesystem::path& folder, EntryOrder order);

// Changes whenever the file is written.
struct FileVersion {
  std::filesystem::file_time_type written;
  int64_t size = 0;

  friend bool operator==(const FileVersion&, const FileVersion&) = default;
};

// Nothing if there is no such file.
std::optional<FileVersion> GetFileVersion(const std::filesystem::path& file);

struct FileThumbnail {
  std::optional<FileVersion> version;
  platform::Image picture = {};  // empty if the file is missing or damaged, or has none to give
  LongPoint imageSize = {};
};

// The picture is upright, and at most `side` pixels high and wide. It never fails. On another thread than the
// main one it needs a TBackgroundSection.
FileThumbnail MakeFileThumbnailPicture(const std::filesystem::path& file, int32_t side);
