#pragma once

#include <vector>

#include "document/file_contents/document_resources.h"

// While one lives, files keep their text items: each is a block among those of paths, "text" and then its
// record. That holds Windows-1252; where this loses a character, a side block has the text again in UTF-8.
//
// Reading needs no fonts, for the stored layout is passed over. A damaged record costs its item and one
// alert.
class PathResourceHook final : private TDocResourceHook {
public:
  PathResourceHook() { DocResourceHooks().push_back(this); }
  ~PathResourceHook() { std::erase(DocResourceHooks(), static_cast<TDocResourceHook*>(this)); }
  PathResourceHook(const PathResourceHook&) = delete;
  PathResourceHook& operator=(const PathResourceHook&) = delete;

private:
  void ReadBlocks(ImageResourceBlocks& blocks, TImageDocument& document) override;
  void WriteBlocks(const TImageDocument& document, ImageResourceBlocks& blocks) override;
};
