#pragma once

// Where galleries and the pictures that the program keeps for them lie. None of the folders need exist yet.

#include <filesystem>
#include <string>

// The setting "GalleryDir" may name another.
std::filesystem::path PhotoGalleryFolder();
// Copies that were made for a gallery: scans and favourites, and the slides.
std::filesystem::path KeptPhotosFolder();
std::filesystem::path SlidesFolder();
// These come with the program.
std::filesystem::path SamplesFolder();
std::filesystem::path DecorationsFolder();

// With all above it. A failure names it.
void MakeFolders(const std::filesystem::path& folder);

// Any text, such as a photo's title, as the name of a file without its extension. It leads to no other folder
// and does not hide the file.
std::string FileStemOfTitle(std::string title);
// "Beach.kqd" for 1, then "Beach2.kqd".
std::filesystem::path NumberedFile(const std::filesystem::path& file, int number);
// A link that leads nowhere takes its name too.
bool IsNameTaken(const std::filesystem::path& file);
