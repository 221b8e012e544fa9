#pragma once

// Photos for the desktop: as its background, and in a folder for its slide show.

#include <filesystem>

class TImageDocument;

// A copy, as the photo looks. False if there is a file already and the user keeps it.
bool SaveDocumentAsBMP(TImageDocument& document, const std::filesystem::path& file);

// Tells the user that it is done, or else where the picture lies.
void SetAsWallpaper(TImageDocument& document);

// False if the user keeps an earlier slide of that name instead.
bool AddToSlideGallery(TImageDocument& document);
// Copies the slide gallery into the Pictures folder and says where. No file there is replaced, and none is
// copied twice.
void MakeScreenSaver();
