#pragma once

// The gallery windows, for the rest of the program.

#include <filesystem>
#include <string>

#include "product/galleries/gallery_panel.h"

class Features;
class TImageDocument;

TPhotoGalleryPanel& PhotoGallery();

// One that was hidden comes up with the usual gallery.
void ShowPhotoGallery();
void ClosePhotoGallery();
void ShowSamplePhotos();
void ShowDecorations();
// Those three and the choice of a design.
void CloseAllGalleries();

// Makes the gallery if need be, and shows the photo in it.
void AddToPhotoGallery(const std::filesystem::path& file, const std::string& gallery,
                       const std::string& name);
// Saves a copy with all its layers under a free name, and adds that. After a failure there is no copy, and
// nothing is listed.
void SaveIntoBrowserPhotoFolder(TImageDocument& document, const std::string& gallery);

void InstallGalleryWindows(Features& features);
