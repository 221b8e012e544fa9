#pragma once

// Cancelling any of these is a silent failure, unless it says otherwise.

#include <filesystem>
#include <optional>
#include <string>

#include "product/galleries/thumbnails/thumb_entry.h"

class Features;

// Makes the gallery, and answers its name. Nothing if the user cancels.
std::optional<std::string> AskNewGalleryName();
// Asks for the gallery and the photo's name there, and adds it.
void RunAddToGalleryDialog(const std::filesystem::path& file);
// Deletes them one by one until the user has had enough.
void RunDeleteGalleryDialog();
// Tells what is known of the file, and answers the photo's new name.
std::string EditPhotoInfo(const ThumbEntry& photo);

void InstallGalleryDialogs(Features& features);
