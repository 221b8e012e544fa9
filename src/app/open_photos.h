#pragma once

#include <filesystem>
#include <functional>
#include <span>

class TFileFormat;

struct OpenOptions {
  // Called while the window of the photo that has opened is the active one.
  std::function<void(const std::filesystem::path&)> afterEach = {};
  // The files are read as this, whatever they look like.
  const TFileFormat* format = nullptr;
  bool normalizes = true;  // see OpenHooks
};

// Each photo gets a window of its own; one that is open already comes forward. A photo that fails has one
// alert that names it, and the others still open, unless the user cancelled or no more may be opened.
void OpenPhotos(std::span<const std::filesystem::path> paths, const OpenOptions& options = {});

// With the open dialog. What opens goes into the list of recent files.
void ChooseAndOpenPhotos();
void ChooseAndOpenPhotosAs();
