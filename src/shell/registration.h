#pragma once

// How the desktop knows of us: an entry, an icon and the type of our own files, all in the user's data
// folder. The entry names no other type, or the desktop would open those files with us unasked. None of this
// needs a display or the main thread.

#include <filesystem>

// Whether all is there as RegisterServer would write it.
bool IsServerRegistered(const std::filesystem::path& program);
void RegisterServer(const std::filesystem::path& program);
void UnregisterServer();
