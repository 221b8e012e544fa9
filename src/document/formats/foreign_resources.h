#pragma once

#include <vector>

#include "document/formats/resource_blocks.h"
#include "jpeg/header.h"

// What came with a photo and means nothing to the program. The document keeps it to be written back.
struct ForeignResources {
  ImageResourceBlocks blocks;
  std::vector<jpeg::Segment> jpegSegments;  // date, place, colour profile, comments

  friend bool operator==(const ForeignResources&, const ForeignResources&) = default;
};
