#pragma once

// The window "Choose a design". It is a palette: the program goes on while it is shown.

#include <filesystem>
#include <functional>
#include <vector>

#include "product/galleries/thumbnails/thumb_entry.h"

class Features;

// `onChosen` hears of a double click, a drag into the work area and the window's button, until the picker is
// closed or shown anew; it may do either. The window stays open by itself.
void ShowDesignPicker(std::vector<ThumbEntry> designs, std::function<void(const ThumbEntry&)> onChosen);
void CloseDesignPicker();
bool IsDesignPickerShown();

// Shows all that the galleries of a folder list, to be opened, in place of every other gallery window. False
// if the folder holds no gallery.
bool OpenGalleryFolder(const std::filesystem::path& folder);

void InstallDesignPicker(Features& features);
