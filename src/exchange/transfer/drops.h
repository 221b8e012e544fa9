#pragma once

#include <filesystem>
#include <memory>
#include <span>

#include "core/signal.h"

class Features;
class TImageDocument;
class TImageView;
namespace platform {
struct Drop;
}

// One of the shared objects of the Features.
struct DropSignals {
  // They were dropped beside the photos, to be opened.
  Signal<std::span<const std::filesystem::path>> filesDropped;
  // A file has become a layer of this photo, or has filled one of its places.
  Signal<TImageView&> filePlaced;
};

// Without a window, and with its words as pixels.
std::unique_ptr<TImageDocument> ReadPhotoToPlace(const std::filesystem::path& file);

// On a photo, the picture or the first file becomes its top layer. Elsewhere each opens as a photo. The
// clipboard has no part in it.
void TakeDrop(const platform::Drop& drop);

void InstallDrops(Features& features);
