#pragma once

#include <filesystem>
#include <span>

#include "core/signal.h"

class Features;
namespace platform {
struct Drop;
}

// One of the shared objects of the Features.
struct DropSignals {
  // They were dropped beside the photos, to be opened.
  Signal<std::span<const std::filesystem::path>> filesDropped;
};

// On a photo, the picture or the first file becomes its top layer. Elsewhere each opens as a photo. The
// clipboard has no part in it.
void TakeDrop(const platform::Drop& drop);

void InstallDrops(Features& features);
