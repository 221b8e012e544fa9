/*
 * Declares the PNG format as the application sees it: what it recognises, what it can hold, and
 * how it reads, previews and writes a document.
 */
#pragma once

#include "document/file_contents/photo_format.h"

// Holds a flat photo, or one plain layer with its transparency.
class TPNGFormat final : public TPhotoFormat {
public:
  TPNGFormat();

  std::unique_ptr<TFileFormat> CloneFormat() const override;
  std::vector<ExtensionCode> GetExtensions() const override;
  bool ConfirmByContent(const TDiskFile& file) const override;
  bool HoldsMoreThanPhoto(const TDiskFile& file) const override;

  bool CanWrite() const override { return true; }
  bool HoldsDetails() const override { return true; }
  bool CanWriteDocument(const TImageDocument& document, SaveKind kind) const override;
  int CountChannelsToSave(const TImageDocument& document) const override;

private:
  // These three are private here, so they are reached by virtual calls through a base class.
  ImageResourceBlocks Read(TImageDocument& document, TDiskFile& file) override;
  FilePreview ReadPreview(TDiskFile& file, LongPoint largestSize) const override;
  void Write(TImageDocument& document, ImageResourceBlocks blocks, TDiskFile& file) override;
};
