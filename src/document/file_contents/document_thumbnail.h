#pragma once

// The small picture that a file carries among its blocks, so that it can be shown without being opened.

#include "document/formats/resource_blocks.h"
#include "platform/image.h"

class TImageDocument;

// The whole photo on white; the longer side has 128 pixels.
platform::Image BuildDocumentThumbnail(const TImageDocument& document);

// JPEG-compressed.
ImageResourceBlock ThumbnailBlock(const platform::Image& thumbnail);
// From a block of either layout, reduced if need be. Empty if there is none that can be read.
platform::Image ReadThumbnailOfBlocks(const ImageResourceBlocks& blocks, LongPoint largestSize);
