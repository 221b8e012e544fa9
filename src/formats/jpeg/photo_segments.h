#pragma once

#include <vector>

#include "document/formats/photo_details.h"
#include "document/formats/resource_blocks.h"
#include "jpeg/header.h"

inline constexpr size_t kLongestExifInJpeg = jpeg::Segment::kMaxSize - 6;

// What cameras and other programs have put into the segments of a JPEG file.
struct PhotoSegments {
  // Passes over those that only describe how this file is coded or laid out, the program's own, and
  // thumbnails, which nobody would keep up to date.
  static PhotoSegments From(const std::vector<jpeg::Segment>& segments);
  // Details that are too long for a JPEG file are left out.
  std::vector<jpeg::Segment> ToSegments() const;

  PhotoDetails details;
  ImageResourceBlocks blocks;         // as our own, but of another type
  std::vector<jpeg::Segment> others;  // byte for byte
};

// Takes the blocks out that other programs look for in their own segments.
ImageResourceBlocks TakeBlocksOfOthers(ImageResourceBlocks& blocks);
