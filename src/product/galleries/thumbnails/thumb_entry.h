#pragma once

#include <filesystem>
#include <string>
#include <vector>

// What a list shows in one cell.
struct ThumbEntry {
  std::filesystem::path file;
  std::string name;
  std::filesystem::path picture = {};  // another file that stands for it

  const std::filesystem::path& PictureFile() const { return picture.empty() ? file : picture; }

  friend bool operator==(const ThumbEntry&, const ThumbEntry&) = default;
};

// Without its folder and its extension.
std::string GetDisplayName(const std::filesystem::path& file);

enum class EntryOrder { kByName, kNewestFirst };

// Those whose name promises a photo, but for hidden ones. None if the folder can't be read.
std::vector<ThumbEntry> ListPhotosOfFolder(const std::filesystem::path& folder, EntryOrder order);
