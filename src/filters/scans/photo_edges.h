#pragma once

#include <array>
#include <optional>

#include "commands/preview/filter.h"
#include "filters/base/places.h"

// The corners of a print: top left, top right, bottom right, bottom left.
using PrintCorners = std::array<Place, 4>;

// Finds the one print that lies, perhaps askew, under a scanner's plain lid. The corners lie 2 pixels inside
// its edges, so that no lid shows. Nothing for an image that is no such scan. The scene is at full size.
std::optional<PrintCorners> FindPhotoEdges(const Scene& scene);
