#include "foundation/settings/recent_files.h"

#include <algorithm>

#include "foundation/files/paths.h"
#include "foundation/settings/settings.h"

namespace {

std::string KeyOfEntry(size_t index) {
  return "FILE" + std::to_string(index + 1);
}

}  // namespace

std::vector<std::filesystem::path> GetRecentFiles() {
  constexpr size_t kShortestPath = 3;
  std::vector<std::filesystem::path> files;
  while (files.size() < kMostRecentFiles) {
    const std::string path = GetAppSettingString(KeyOfEntry(files.size()));
    if (path.size() < kShortestPath) break;
    files.emplace_back(path);
  }
  return files;
}

void AddRecentFile(const std::filesystem::path& path) {
  std::vector<std::filesystem::path> files = GetRecentFiles();
  // By their texts: a folder on the network that stopped answering would keep us waiting.
  if (std::ranges::find(files, path) != files.end() || !FitsAppSetting(path.native())) return;

  files.insert(files.begin(), path);
  // From the end, so that whoever is killed here has an entry twice, and none is lost.
  for (size_t index = kMostRecentFiles; index-- > 0;) {
    WriteAppSettingString(KeyOfEntry(index),
                          index < files.size() ? std::optional(files[index].native()) : std::nullopt);
  }
}

std::string RecentFileLabel(size_t index, const std::filesystem::path& path) {
  std::string label = "&" + std::to_string(index + 1) + " ";
  for (const char character : ShortenPathForMenu(path)) {
    if (character == '&') label += '&';
    // In a menu text, a tab would start the shortcut.
    label += character == '\t' ? ' ' : character;
  }
  return label;
}
