#pragma once

#include <filesystem>
#include <memory>
#include <string>

#include "document/image/image_document.h"
#include "jpeg/testing/picture.h"

// For the formats that are drawn by other programs.

// Like a photo in every channel. An indexed image has a table of colours, and a bitmap is the photo's dark
// half.
std::unique_ptr<TImageDocument> NewPhotoInMode(ImageMode mode, LongPoint size = {24, 37});

// A PPM or CMYK PAM file.
jpeg::Picture ReadRenderedPage(const std::filesystem::path& path);
