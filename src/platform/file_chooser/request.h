#pragma once

#include <cstddef>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/image.h"

namespace platform {

enum class ChooserMode { kOpenOne, kOpenSeveral, kSave, kFolder };

// A folder that is one click away.
struct ChooserPlace {
  std::string name;
  std::filesystem::path folder;
  Image icon;
};

// An entry of the type list.
struct ChooserType {
  std::string name;
  std::function<bool(const std::filesystem::path& file)> includes;
};

// A check box below the type list.
struct ChooserOption {
  std::string caption;
  bool checked = false;
  // For such a type the box is checked, and cannot be cleared.
  std::function<bool(size_t type)> isForcedBy = {};
  // For such a type it is clear, and cannot be checked.
  std::function<bool(size_t type)> isRuledOutBy = {};
};

// What stands beside the list for the file that is named.
struct ChooserPreview {
  Image picture;                   // may be empty; it is fitted into the box
  std::vector<std::string> facts;  // up to two short lines, such as the file's size
};

struct FileChoice {
  std::vector<std::filesystem::path> paths;  // absolute; never none
  size_t type = 0;
  std::vector<bool> options;
};

// Captions may mark a mnemonic.
struct ChooserTexts {
  std::string title;
  std::string accept;
  std::string cancel;
  std::string enterFolder;  // in place of `accept` while a folder is selected
  std::string folder;
  std::string up;
  std::string newFolder;
  std::string name;
  std::string type;
  std::string hint;  // below the type list; may be empty
  std::string emptyFolder;
  std::string unreadableFolder;
  std::string nothingToPreview;
  std::string noPreview;
};

struct ChooserRequest {
  ChooserMode mode = ChooserMode::kOpenOne;
  ChooserTexts texts;
  Image folderIcon;
  Image fileIcon;
  std::vector<ChooserPlace> places;
  std::filesystem::path folder;  // absolute
  std::filesystem::path name;
  std::vector<ChooserType> types;  // at least one, unless a folder is chosen
  size_t type = 0;
  std::vector<ChooserOption> options;

  // Without it there is no preview area. The size counts device pixels.
  std::function<ChooserPreview(const std::filesystem::path& file, LongPoint largestSize)> preview;
  // Without it there is no such button. Answers the folder that it has made.
  std::function<std::optional<std::filesystem::path>(const std::filesystem::path& parent)> makeFolder;
  // What the name to save under becomes when the user picks another type.
  std::function<std::filesystem::path(const std::filesystem::path& name, size_t type)> nameForType;
  // The last word: it may mend the choice, and with false the user goes on choosing. The chooser itself
  // does not look whether a file exists.
  std::function<bool(FileChoice& choice)> confirm;
};

}  // namespace platform
