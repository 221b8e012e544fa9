#pragma once

#include <cstdint>
#include <span>

#include "document/formats/file_format.h"

// Decodes no more of a grey or RGB file than a thumbnail of this size needs.
FilePreview MakeJPEGPreview(std::span<const uint8_t> file, LongPoint largestSize);
