#pragma once

#include <cstddef>
#include <filesystem>
#include <string>
#include <vector>

inline constexpr size_t kMostRecentFiles = 4;

// The newest first. The list lives in the settings file, so it needs neither loading nor saving.
std::vector<std::filesystem::path> GetRecentFiles();
// A file that is in the list already keeps its place.
void AddRecentFile(const std::filesystem::path& path);

// The menu text of the entry with this index, counted from 0: "&1 /.../Tom && Ann.jpg".
std::string RecentFileLabel(size_t index, const std::filesystem::path& path);
