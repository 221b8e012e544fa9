#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "jpeg/header.h"

namespace jpeg {

// What the program itself takes from the segments of a file.
struct EmbeddedResources {
  int32_t resolution = 0;               // pixels per inch as 16.16; 0 when the file gives none
  std::vector<uint8_t> imageResources;  // an image-resource section, joined from its pieces

  // Call it for the segments in file order; those of other programs are ignored.
  void HandleAppMarker(const Segment& segment);
};

EmbeddedResources FindEmbeddedResources(std::span<const Segment> segments);

// Whether it is a piece of an image-resource section, in either of its forms.
bool HoldsImageResources(const Segment& segment);

// Cuts an image-resource section into APP13 segments.
std::vector<Segment> BuildImageResourceSegments(std::span<const uint8_t> imageResources);

}  // namespace jpeg
