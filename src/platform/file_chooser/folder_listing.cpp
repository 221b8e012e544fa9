#include "platform/file_chooser/folder_listing.h"

#include <algorithm>
#include <system_error>
#include <tuple>
#include <utility>

#include "platform/qt/qt_text.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

// Without case and accents, and with all numbers equally long.
QString SortKey(const fs::path& name) {
  constexpr qsizetype kDigits = 20;
  const QString text = ToQString(name.native()).normalized(QString::NormalizationForm_KD).toCaseFolded();
  QString key;
  QString number;
  for (const QChar character : text + QChar()) {
    if (character.isDigit()) {
      number += character;
      continue;
    }
    if (!number.isEmpty()) key += std::exchange(number, {}).rightJustified(kDigits, '0');
    // The dot comes first, so that a name stands before those that only add to it.
    if (!character.isMark()) key += character == '.' ? QChar() : character;
  }
  return key;
}

}  // namespace

std::optional<std::vector<FolderEntry>> ListFolderForChooser(
    const fs::path& folder, const std::function<bool(const fs::path&)>& wantsFile) {
  std::vector<std::tuple<bool, QString, fs::path>> found;
  std::error_code error;
  for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
    const fs::path name = entry->path().filename();
    if (name.native().starts_with('.')) continue;
    std::error_code leadsNowhere;
    const bool isFile = entry->is_regular_file(leadsNowhere);
    if (isFile ? wantsFile(entry->path()) : entry->is_directory(leadsNowhere)) {
      found.emplace_back(isFile, SortKey(name), name);
    }
  }
  if (error && found.empty()) return std::nullopt;

  std::ranges::sort(found);
  std::vector<FolderEntry> entries;
  for (auto& [isFile, key, name] : found) entries.push_back({std::move(name), !isFile});
  return entries;
}

}  // namespace platform
