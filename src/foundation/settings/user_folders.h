#pragma once

#include <filesystem>

// Where the program keeps the photos that it holds for the user: the tray, the galleries. It may not exist
// yet.
std::filesystem::path UserDataFolder();
