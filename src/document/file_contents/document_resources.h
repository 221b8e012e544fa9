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
  // Its blocks would mean nothing in a file that holds only the merged image.
  virtual bool NeedsLayeredFormat() const { return false; }

protected:
  ~TDocResourceHook() = default;
};

// For the start-up to fill; also read on the threads that make thumbnails. Their order is that of their
// blocks in a file, behind the document's own.
std::vector<TDocResourceHook*>& DocResourceHooks();

// Gives a document that has its image what the blocks say; the rest become its foreign blocks. A damaged
// block is ignored where the document can do without it, and else fails with kErrDamagedData.
void ApplyImageResources(ImageResourceBlocks blocks, TImageDocument& document);

// For a reader whose file holds the merged transparency before the alpha channels: takes its name and its
// display record out, which belong to no channel of the document.
void RemoveTransparencyEntries(ImageResourceBlocks& blocks);

// What the file holds that the blocks are for.
struct ResourceScope {
  int channelCount = 0;  // the first ones of the document
  bool firstAlphaIsTransparency = false;
  bool layers = false;
  bool dotRange = false;
  bool thumbnail = false;
};

// The foreign blocks come last.
ImageResourceBlocks CollectImageResources(const TImageDocument& document, const ResourceScope& scope);

// They show the pixels of the file that they are in, and would be wrong in the next. Answers whether there
// were any.
bool RemoveStoredThumbnails(ImageResourceBlocks& blocks);

// Outlines drawn on the image by a program that has paths.
void RemoveStoredPaths(ImageResourceBlocks& blocks);
