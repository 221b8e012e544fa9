/*
 * Declares the format object that recognises, opens, previews and writes BMP files. What it can
 * hold is asked in public, while reading and writing are private overrides, reached through a base
 * class.
 */
#pragma once

#include "document/file_contents/photo_format.h"

// Holds a flat photo of up to 8 bits to a channel.
class TBMPFormat final : public TPhotoFormat {
public:
  TBMPFormat();

  std::unique_ptr<TFileFormat> CloneFormat() const override;
  std::vector<ExtensionCode> GetExtensions() const override;
  bool ConfirmByContent(const TDiskFile& file) const override;

  bool CanWrite() const override { return true; }
  bool CanWriteDocument(const TImageDocument& document, SaveKind kind) const override;
  int CountChannelsToSave(const TImageDocument& document) const override;

private:
  // Write ignores the resource blocks it is given, so a caption would not survive in the file.
  bool HoldsCaption(const TImageCaption& /*caption*/) const override { return false; }
  ImageResourceBlocks Read(TImageDocument& document, TDiskFile& file) override;
  FilePreview ReadPreview(TDiskFile& file, LongPoint largestSize) const override;
  void Write(TImageDocument& document, ImageResourceBlocks blocks, TDiskFile& file) override;
};
