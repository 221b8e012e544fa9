#pragma once

#include "document/file_contents/document_resources.h"

// While one lives, drawings open as projects, with the fonts that they name, and files with layers keep what
// a project has beyond a photo: its places for photos, its drawings, its panels and its sheet. A damaged
// block is passed over.
class ProjectFileHooks final : private TDocResourceHook {
public:
  ProjectFileHooks();
  ~ProjectFileHooks();
  ProjectFileHooks(const ProjectFileHooks&) = delete;
  ProjectFileHooks& operator=(const ProjectFileHooks&) = delete;

private:
  bool NeedsLayeredFormat() const override { return true; }
  void ReadBlocks(ImageResourceBlocks& blocks, TImageDocument& document) override;
  void WriteBlocks(const TImageDocument& document, ImageResourceBlocks& blocks) override;
};
