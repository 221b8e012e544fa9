/*
 * Turns a folder into the entries of a thumbnail list: visible files with a photo's name, in the
 * order of ListFolder or newest first.
 */
#include "product/galleries/thumbnails/thumb_entry.h"

#include <algorithm>
#include <map>
#include <optional>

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
    if (!isHidden && FileFormatForName(file) && FileExistsAsFile(file))
      entries.push_back({file, GetDisplayName(file)});
  }
  if (order == EntryOrder::kNewestFirst) {
    std::map<std::filesystem::path, std::optional<std::filesystem::file_time_type>> written;
    // The times are read once, so the order can't shift while sorting.
    for (const ThumbEntry& entry : entries) written[entry.file] = GetFileModTime(entry.file);
    // Files without a time go last, as an empty optional is less than any value.
    std::ranges::stable_sort(entries, std::greater(), [&](auto& entry) { return written[entry.file]; });
  }
  return entries;
}
