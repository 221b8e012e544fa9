#pragma once

#include "document/file_contents/photo_format.h"

// A photo is one page of its printed size, with its own pixels as a JPEG image; only such files are opened. A
// card, calendar or label has the pages that it prints.
class TPDFFormat final : public TPhotoFormat {
public:
  TPDFFormat();

  std::unique_ptr<TFileFormat> CloneFormat() const override;
  std::vector<ExtensionCode> GetExtensions() const override { return {ExtensionCode("PDF")}; }
  // Any PDF, so that the user is told why it does not open.
  bool ConfirmByContent(const TDiskFile& file) const override;
  bool ListInOpenDialog() const override { return false; }

  bool CanReopen(const TImageDocument& document) const override;
  bool CanWrite() const override { return true; }
  // As a photo's home it would be coded anew at each save.
  bool ListInSaveDialog(SaveKind kind) const override { return kind == SaveKind::kCopy; }
  bool CanWriteDocument(const TImageDocument& document, SaveKind kind) const override;
  int CountChannelsToSave(const TImageDocument& document) const override;
  bool SaveNeedsDialog(const TImageDocument&) const override { return true; }

private:
  ImageResourceBlocks Read(TImageDocument& document, TDiskFile& file) override;
  std::unique_ptr<TImageDocument> CopyToWrite(const TImageDocument& document) const override;
  void Write(TImageDocument& document, ImageResourceBlocks blocks, TDiskFile& file) override;
};
