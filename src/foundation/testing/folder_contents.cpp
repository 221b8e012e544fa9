/*
 * Takes a folder's files into a map, puts such a map back on the disk, and judges what an
 * interrupted save has left. A test can thus restore the same start before each attempt and
 * compare the outcome with the states before and after a whole save. Paths relative to the folder
 * are the keys throughout, so contents from different folders can be compared.
 */
#include "foundation/testing/folder_contents.h"

#include <algorithm>

#include "testing/temporary_folder.h"

namespace {

namespace fs = std::filesystem;

bool Holds(const FolderContents& contents, const FolderContents::value_type& file) {
  const auto found = contents.find(file.first);
  return found != contents.end() && found->second == file.second;
}

}  // namespace

FolderContents ContentsOfFolder(const fs::path& folder) {
  FolderContents contents;
  for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) {
    if (!entry.is_regular_file()) continue;
    const std::vector<uint8_t> bytes = BytesOfFile(entry);
    contents.emplace(entry.path().lexically_relative(folder), std::string(bytes.begin(), bytes.end()));
  }
  return contents;
}

void PutFolderContents(const fs::path& folder, const FolderContents& contents) {
  // Old files go first, because one named "a" would stand in the way of a folder "a" that the new
  // contents need. Folders that become empty stay.
  for (const auto& [name, text] : ContentsOfFolder(folder)) {
    if (!contents.contains(name)) fs::remove(folder / name);
  }
  for (const auto& [name, text] : contents) {
    fs::create_directories((folder / name).parent_path());
    PutFile(folder / name, std::vector<uint8_t>(text.begin(), text.end()));
  }
}

int64_t LargestFileIn(const FolderContents& contents) {
  size_t largest = 0;
  for (const auto& [name, text] : contents) largest = std::max(largest, text.size());
  return static_cast<int64_t>(largest);
}

// Compares whole contents, so a file that is cut short or mixed from both states fails the check.
// Old and new files may stand side by side, as each is judged alone.
testing::AssertionResult IsEachFileOldOrNew(const FolderContents& found, const FolderContents& before,
                                            const FolderContents& after) {
  int interimFiles = 0;
  for (const auto& file : found) {
    if (Holds(before, file) || Holds(after, file)) continue;
    const bool isInterim = file.first.filename().native().starts_with("~KQT");
    // The first interim file passes whatever it holds; a second one fails.
    if (!isInterim || ++interimFiles > 1)
      return testing::AssertionFailure() << file.first << " with " << file.second.size() << " bytes";
  }
  // Only a file that both states have must be there. One that the save removes or adds may be
  // missing.
  for (const auto& [name, text] : before) {
    if (after.contains(name) && !found.contains(name))
      return testing::AssertionFailure() << name << " is gone";
  }
  return testing::AssertionSuccess();
}
