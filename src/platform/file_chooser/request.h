#pragma once

#include <cstddef>
#include <filesystem>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "core/signal.h"
#include "platform/file_chooser/folder_listing.h"
#include "platform/image.h"

namespace platform {

enum class ChooserMode { kOpenOne, kOpenSeveral, kSave };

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

// Lists of the user's into which a saved file can go at once.
struct ChooserAlbums {
  std::string caption;  // of the check box
  std::string nameCaption;
  std::string makeCaption;
  std::vector<std::string> names;  // at least one
  std::string chosen;
  bool checked = false;
  std::function<bool(size_t type)> takesType;
  // Answers the name of the one that it has made.
  std::function<std::optional<std::string>()> make;
};

struct AlbumEntry {
  std::string album;
  std::string name;  // of the file, for people
};

// What is known of a file.
struct ChooserPreview {
  Image picture;                   // counts device pixels; empty if the file has none to give
  LongPoint fullSize;              // the picture is shown no larger
  std::vector<std::string> facts;  // up to two short lines, such as the file's size; none if there is no file
};

// Pictures of files, which are made in the background. None of this reads a file or waits.
class ChooserPictures {
public:
  virtual ~ChooserPictures() = default;

  // No higher or wider than `side`. Nothing until it has been made.
  virtual std::optional<ChooserPreview> Find(const std::filesystem::path& file, int side) = 0;
  // Has these made next, in this order. What the same asker wanted earlier is forgotten.
  virtual void Ask(const void* asker, std::span<const std::filesystem::path> files, int side) = 0;

  // Of this file, or of all if the path is empty.
  Signal<const std::filesystem::path&> changed;
};

struct FileChoice {
  std::vector<std::filesystem::path> paths;  // absolute; never none
  size_t type = 0;
  std::vector<bool> options;
  std::optional<AlbumEntry> album = {};
};

// It may mend the choice. With false the user goes on choosing.
using ConfirmChoice = std::function<bool(FileChoice& choice)>;

// Captions may mark a mnemonic.
struct ChooserTexts {
  std::string title;
  std::string accept;
  std::string cancel;
  std::string enterFolder;  // in place of `accept` while a folder is selected
  // For a screen reader: what the lists are called.
  std::string places;
  std::string order;
  std::string files;
  std::string folder;
  std::string up;
  std::string newFolder;
  std::string byName;
  std::string newestFirst;
  std::string name;
  std::string type;
  std::string emptyFolder;
  std::string unreadableFolder;
  std::string silentFolder;  // while it has not answered yet
  std::string nothingToPreview;
  std::string noPreview;
};

struct ChooserRequest {
  ChooserMode mode = ChooserMode::kOpenOne;
  ChooserTexts texts;
  // In the list of files.
  Image folderIcon;
  Image fileIcon;
  std::vector<ChooserPlace> places;
  std::filesystem::path folder;  // absolute
  std::filesystem::path name;
  std::vector<ChooserType> types;  // at least one
  size_t type = 0;
  // A short line below the type list. It may be empty.
  std::function<std::string(size_t type)> hint = {};
  std::vector<ChooserOption> options;
  std::optional<ChooserAlbums> albums = {};

  // For photos: the list shows their pictures and can be sorted by date, and the chosen one is seen beside
  // it.
  ChooserPictures* pictures = nullptr;
  FolderOrder order = FolderOrder::kByName;
  // Without it there is no such button. Answers the folder that it has made.
  std::function<std::optional<std::filesystem::path>(const std::filesystem::path& parent)> makeFolder;
  // What the name to save under becomes with the type that the user has picked.
  std::function<std::filesystem::path(const std::filesystem::path& name, size_t type)> nameForType;
  LongPoint size;                       // as far as the screen has room
  std::optional<LongPoint> place = {};  // centred unless it is given

  // The last word, in two steps. The first asks the disk whatever there is to ask, on a thread that may never
  // come back, and so owns all that it uses. The main thread then calls the second, which it answers.
  std::function<ConfirmChoice(const FileChoice& choice)> examine;
};

}  // namespace platform
