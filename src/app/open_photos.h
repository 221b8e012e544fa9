#pragma once

#include <filesystem>
#include <functional>
#include <span>

class TFileFormat;

// Each photo gets a window of its own; one that is open already comes forward. A photo that fails has one
// alert that names it, and the others still open, unless the user cancelled or there is room for no more.
// `afterEach` is called while the window of the photo that has opened is the active one. With a `format`,
// the files are read as that whatever they look like.
void OpenPhotos(std::span<const std::filesystem::path> paths,
                const std::function<void(const std::filesystem::path&)>& afterEach = {},
                const TFileFormat* format = nullptr);

// With the open dialog. What opens goes into the list of recent files.
void ChooseAndOpenPhotos();
void ChooseAndOpenPhotosAs();
