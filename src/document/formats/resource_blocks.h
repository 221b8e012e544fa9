#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "core/four_char_code.h"

inline constexpr FourCharCode kImageResourceType = "7QIM"_code;

// One piece of what a file holds beside its pixels.
struct ImageResourceBlock {
  FourCharCode type = kImageResourceType;
  uint16_t id = 0;
  std::string name = {};
  std::vector<uint8_t> data = {};

  friend bool operator==(const ImageResourceBlock&, const ImageResourceBlock&) = default;
};

using ImageResourceBlocks = std::vector<ImageResourceBlock>;

// Splits an image-resource section, or fails with kErrDamagedData.
ImageResourceBlocks ReadImageResources(std::span<const uint8_t> section);
std::vector<uint8_t> JoinImageResources(const ImageResourceBlocks& blocks);

// Answers the data of the first such block, and takes all of them out of the list.
std::optional<std::vector<uint8_t>> TakeImageResource(ImageResourceBlocks& blocks, uint16_t id,
                                                      FourCharCode type = kImageResourceType);
