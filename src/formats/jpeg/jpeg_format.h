#pragma once

#include <optional>

#include "document/file_contents/photo_format.h"
#include "formats/jpeg/jpeg_options.h"
#include "jpeg/header.h"

// Opens grey and RGB files, and saves CMYK too.
class TJPEGFileFormat final : public TPhotoFormat {
public:
  TJPEGFileFormat();

  // After reading, those that lose no more than the file had lost already.
  JPEGOptions Options() const { return options_.value_or(LastJPEGOptions()); }
  void SetOptions(const JPEGOptions& options) { options_ = options; }

  std::unique_ptr<TFileFormat> CloneFormat() const override;
  std::vector<ExtensionCode> GetExtensions() const override;
  bool ConfirmByContent(const TDiskFile& file) const override;
  bool HoldsMoreThanPhoto(const TDiskFile& file) const override;

  bool CanWrite() const override { return true; }
  bool HoldsDetails() const override { return true; }
  bool CanWriteDocument(const TImageDocument& document, SaveKind kind) const override;
  int CountChannelsToSave(const TImageDocument& document) const override;
  void OptionsDialog(const TImageDocument& document) override;

private:
  bool IsQualityReduced() const override { return isQualityReduced_; }
  ImageResourceBlocks Read(TImageDocument& document, TDiskFile& file) override;
  FilePreview ReadPreview(TDiskFile& file, LongPoint largestSize) const override;
  void Write(TImageDocument& document, ImageResourceBlocks blocks, TDiskFile& file) override;

  void TakeOptionsOfFile(const jpeg::Header& header, ImageResourceBlocks& blocks);

  std::optional<JPEGOptions> options_;  // the one in the format list has none of its own
  bool isQualityReduced_ = false;
};
