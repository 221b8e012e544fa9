#pragma once

#include <filesystem>

// Where the desktop keeps things. These are the user's folders for all programs, and may not exist yet.
namespace platform {

// The running program's file, and its folder.
std::filesystem::path ProgramFile();
std::filesystem::path ProgramFolder();
std::filesystem::path HomeFolder();
std::filesystem::path PicturesFolder();
std::filesystem::path ConfigurationFolder();
std::filesystem::path DataFolder();
std::filesystem::path CacheFolder();
std::filesystem::path TemporaryFilesFolder();
// For sockets and locks. It exists and is closed to other users, or else the path is empty.
std::filesystem::path RuntimeFolder();

}  // namespace platform
