#pragma once

#include <filesystem>
#include <string_view>

// Where the program keeps the photos that it holds for the user: the tray, the galleries. It may not exist
// yet.
std::filesystem::path UserDataFolder();

// Templates, fonts and sample photos, which come with the program. What does not lie beside it is looked for
// in the folder that the setting "DataDirectory" names.
std::filesystem::path InstalledDataFolder(std::string_view name);
