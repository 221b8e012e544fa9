#pragma once

// The files of the Hold tray. One is only ever added whole, and never takes the place of another.

#include <filesystem>
#include <string>

class TImageDocument;

// In the user's data folder. It is made when the first photo comes.
std::filesystem::path HoldFolder();
bool IsInHoldFolder(const std::filesystem::path& file);

// A copy in the program's own format, with all its layers and words. Any text will do as a name; one that is
// taken gets a number.
std::filesystem::path WriteHeldCopy(TImageDocument& document, const std::string& name);
// Refuses the file of an open photo.
void DeleteHeldPhoto(const std::filesystem::path& file);
