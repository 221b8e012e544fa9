#pragma once

#include <vector>

#include "document/formats/photo_details.h"
#include "document/formats/resource_blocks.h"
#include "jpeg/header.h"

// A piece of text in a PNG file, packed or not.
struct PNGText {
  FourCharCode type = 0;
  std::vector<uint8_t> data;

  friend bool operator==(const PNGText&, const PNGText&) = default;
};

// What came with a photo and means nothing to the program. The document keeps it to be written back.
struct ForeignResources {
  ImageResourceBlocks blocks;
  PhotoDetails details;
  std::vector<jpeg::Segment> jpegSegments;  // comments, and what only the maker of the file knows
  std::vector<PNGText> pngTexts;

  friend bool operator==(const ForeignResources&, const ForeignResources&) = default;
};
