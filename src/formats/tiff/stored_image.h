#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "document/image/image_data.h"
#include "formats/tiff/strip_decoder.h"

class TByteReader;

namespace tif {

class Directory;

// What a directory says of its pixels, checked. Strips count as tiles that are as wide as the image.
struct StoredImage {
  explicit StoredImage(const Directory& directory);

  int CountPlanes() const { return samples / coding.samples; }
  // Down and across.
  LongPoint CountStrips() const { return {(size.v - 1) / stripRows + 1, (size.h - 1) / coding.columns + 1}; }

  LongPoint size;
  int samples = 1;
  int colorSamples = 1;
  ChannelLayout layout;     // with a channel for each sample, as far as a photo has room
  bool isInverted = false;  // the first channel is
  std::optional<int> transparency;
  bool isMultiplied = false;  // the colours are, by the transparency
  StripCoding coding;
  int stripRows = 0;
  int64_t base = 0;
  std::vector<uint32_t> offsets;
  std::vector<uint32_t> byteCounts;  // may be empty
};

// The channels have the image's size and layout. On all cores; fills the progress step that is open, and
// Escape cancels.
void ReadStrips(const StoredImage& image, TByteReader& reader, const ChannelSet& channels);

}  // namespace tif
