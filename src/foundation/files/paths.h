#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

// Questions about paths. They follow symbolic links, and answer "no" or nothing instead of failing.
bool FileExistsAsFile(const std::filesystem::path& path);
bool FolderExists(const std::filesystem::path& path);
bool IsWritable(const std::filesystem::path& path);
std::optional<int64_t> GetFileSizeByPath(const std::filesystem::path& path);
std::optional<std::filesystem::file_time_type> GetFileModTime(const std::filesystem::path& path);
// One file, under whatever names; or, where there is no such file, one name.
bool SameFileLocation(const std::filesystem::path& a, const std::filesystem::path& b);
// All that a folder holds, sorted by name.
std::vector<std::filesystem::path> ListFolder(const std::filesystem::path& folder);

// The last part of a path, as text that can be shown.
std::string ReduceToFileName(const std::filesystem::path& path);
// At most 33 characters: "/.../beach.jpg".
std::string ShortenPathForMenu(const std::filesystem::path& path);

// True if there is no such file, or if the user agrees to replace it.
bool ConfirmReplaceFile(const std::filesystem::path& path);
