/*
 * Lists the photos of a folder and makes a small picture of one file together with its version.
 */
#include "product/galleries/thumbnails/file_thumbnail.h"

#include <algorithm>
#include <map>
#include <tuple>

#include "core/failure.h"
#include "document/formats/format_list.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/paths.h"

std::string GetDisplayName(const std::filesystem::path& file) {
  return ReduceToFileName(file.stem());
}

std::vector<ThumbEntry> ListPhotosOfFolder(const std::filesystem::path& folder, EntryOrder order) {
  std::vector<ThumbEntry> entries;
  for (const std::filesystem::path& file : ListFolder(folder)) {
    const bool isHidden = file.filename().native().starts_with('.');
    // The name is checked first; a folder called "a.jpg" is dropped by the last test.
    if (!isHidden && FileFormatForName(file) && FileExistsAsFile(file))
      entries.push_back({file, GetDisplayName(file)});
  }
  if (order == EntryOrder::kNewestFirst) {
    std::map<std::filesystem::path, std::optional<std::filesystem::file_time_type>> written;
    for (const ThumbEntry& entry : entries) written[entry.file] = GetFileModTime(entry.file);
    // A missing time compares as less than any other, so with greater it comes last: 10, none, 20
    // becomes 20, 10, none. Equal times keep the order of ListFolder.
    std::ranges::stable_sort(entries, std::greater(), [&](auto& entry) { return written[entry.file]; });
  }
  return entries;
}

std::optional<FileVersion> GetFileVersion(const std::filesystem::path& file) {
  const auto written = GetFileModTime(file);
  const auto size = GetFileSizeByPath(file);
  // Half a version would be misleading, so both values must be there.
  if (!written || !size) return std::nullopt;
  return FileVersion{*written, *size};
}

FileThumbnail MakeFileThumbnailPicture(const std::filesystem::path& file, int32_t side) {
  // Taken before the read and outside Protect, so a damaged file still has a version while a
  // missing one has none.
  FileThumbnail thumbnail{GetFileVersion(file)};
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
