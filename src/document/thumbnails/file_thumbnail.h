#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>

#include "platform/image.h"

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
