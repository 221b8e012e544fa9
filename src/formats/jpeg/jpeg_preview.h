#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "document/formats/file_format.h"
#include "pixels/channel_set.h"

// Decodes no more of a grey or RGB file than a thumbnail of this size needs.
FilePreview MakeJPEGPreview(std::span<const uint8_t> file, LongPoint largestSize);

// A JPEG file. Shows no progress; Escape cancels.
std::vector<uint8_t> MakeExifThumbnail(const ChannelSet& colors);
