/*
 * Reads a small preview out of an image file and notes which version of the file it came from.
 */
#include "document/thumbnails/file_thumbnail.h"

#include <tuple>

#include "core/failure.h"
#include "document/formats/format_list.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/paths.h"

std::optional<FileVersion> GetFileVersion(const std::filesystem::path& file) {
  const auto written = GetFileModTime(file);
  const auto size = GetFileSizeByPath(file);
  if (!written || !size) return std::nullopt;
  return FileVersion{*written, *size};
}

FileThumbnail MakeFileThumbnailPicture(const std::filesystem::path& file, int32_t side) {
  // Taken before the file is read: if it is written meanwhile, the picture carries the older
  // version and a later comparison finds it stale.
  FileThumbnail thumbnail{GetFileVersion(file)};
  // A failure ends the reading, not the call.
  std::ignore = Protect([&] {
    TDiskFile disk(file);
    const TFileFormat* format = DetectFileFormat(disk);
    if (auto preview = format ? format->ReadDocumentPreview(disk, {side, side}) : std::nullopt) {
      thumbnail.picture = std::move(preview->thumbnail);
      thumbnail.imageSize = preview->imageSize;
    }
  });
  return thumbnail;
}
