/*
 * Reads one folder into a sorted list for the chooser. ListFolderForChooser walks the directory,
 * has TypeOf sort out files, folders and links, and packs each kept entry into a tuple whose plain
 * comparison gives the wanted order. Sockets, devices and links that lead nowhere are dropped.
 */
#include "platform/file_chooser/folder_listing.h"

#include <algorithm>
#include <chrono>
#include <string>
#include <system_error>
#include <tuple>
#include <utility>

#include "core/run_detached.h"
#include "platform/locale.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

// The folder tells most of this by itself. A link that does not answer in time is taken for a folder: it may
// lead to a computer that is off.
fs::file_type TypeOf(const fs::directory_entry& entry) {
  constexpr std::chrono::milliseconds kPatience{100};
  std::error_code unknown;
  if (!entry.is_symlink(unknown)) {
    if (entry.is_regular_file(unknown)) return fs::file_type::regular;
    return entry.is_directory(unknown) ? fs::file_type::directory : fs::file_type::none;
  }
  // The lambda holds its own copy of the path, so it needs nothing of `entry` while it runs.
  const auto type = AskWithin(kPatience, [link = entry.path()] {
    std::error_code leadsNowhere;
    return fs::status(link, leadsNowhere).type();
  });
  return type.value_or(fs::file_type::directory);
}

}  // namespace

FolderListing ListFolderForChooser(const fs::path& folder, FolderOrder order) {
  // The fields compare in this order: false before true puts folders first, then comes the age,
  // then the sort key, and the name itself settles equal keys.
  std::vector<std::tuple<bool, fs::file_time_type::duration, std::string, fs::path>> found;
  std::error_code error;
  for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
    const fs::path name = entry->path().filename();
    if (name.native().starts_with('.')) continue;
    const fs::file_type type = TypeOf(*entry);
    const bool isFile = type == fs::file_type::regular;
    if (!isFile && type != fs::file_type::directory) continue;
    // It stays zero for folders and when sorting by name, so that the key decides. Otherwise times
    // are negated: files written at 100 and 200 become -100 and -200, and the newer one sorts
    // first.
    fs::file_time_type::duration age{};
    std::error_code ignored;
    if (isFile && order == FolderOrder::kNewestFirst)
      age = -entry->last_write_time(ignored).time_since_epoch();
    found.emplace_back(isFile, age, SortKey(name.native()), name);
  }
  // An error halfway keeps what was found so far. An empty folder that could be read gives an
  // empty list, not nullopt.
  if (error && found.empty()) return std::nullopt;

  std::ranges::sort(found);
  std::vector<FolderEntry> entries;
  for (auto& [isFile, age, key, name] : found) entries.push_back({std::move(name), !isFile});
  return entries;
}

}  // namespace platform
