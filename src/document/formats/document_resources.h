#pragma once

#include <vector>

#include "document/formats/resource_blocks.h"

class TImageDocument;

// How a folder further up keeps blocks of its own in the files of every format.
class TDocResourceHook {
public:
  // Takes them out of the list. What it leaves is kept as foreign; a failure ends the reading.
  virtual void ReadBlocks(ImageResourceBlocks& blocks, TImageDocument& document) = 0;
  virtual void WriteBlocks(const TImageDocument& document, ImageResourceBlocks& blocks) = 0;

protected:
  ~TDocResourceHook() = default;
};

// For the start-up to fill. Their order is that of their blocks in a file, behind the document's own.
std::vector<TDocResourceHook*>& DocResourceHooks();

// Gives a document that has its image what the blocks say; the rest become its foreign blocks. A damaged
// block is ignored where the document can do without it, and else fails with kErrDamagedData.
void ApplyImageResources(ImageResourceBlocks blocks, TImageDocument& document);

// The blocks for a file that holds the first `channelCount` channels, the foreign ones last.
ImageResourceBlocks CollectImageResources(const TImageDocument& document, int channelCount);

// Outlines drawn on the image by a program that has paths.
void RemoveStoredPaths(ImageResourceBlocks& blocks);
