#pragma once

#include "document/formats/resource_blocks.h"

class TImageDocument;

// Gives a document that has its image what the blocks say; the rest become its foreign blocks. A damaged
// block is ignored where the document can do without it, and else fails with kErrDamagedData.
void ApplyImageResources(ImageResourceBlocks blocks, TImageDocument& document);

// The blocks for a file that holds the first `channelCount` channels, the foreign ones last.
ImageResourceBlocks CollectImageResources(const TImageDocument& document, int channelCount);

// Outlines drawn on the image by a program that has paths.
void RemoveStoredPaths(ImageResourceBlocks& blocks);
