#pragma once

#include <optional>

#include "document/file_contents/photo_format.h"
#include "formats/tiff/tiff_codec.h"

class Features;

// Opens bitmap, grey, indexed and RGB files with their alpha channels, and saves CMYK and Lab too.
class TTIFFFormat final : public TPhotoFormat {
public:
  TTIFFFormat();

  // Those of the file that was read, or else those that the user chose last.
  TIFFOptions Options() const;
  void SetOptions(const TIFFOptions& options) { options_ = options; }

  std::unique_ptr<TFileFormat> CloneFormat() const override;
  std::vector<ExtensionCode> GetExtensions() const override;
  bool ConfirmByContent(const TDiskFile& file) const override;
  bool HoldsMoreThanPhoto(const TDiskFile& file) const override;

  bool CanWrite() const override { return true; }
  bool HoldsDetails() const override { return true; }
  bool CanWriteDocument(const TImageDocument& document, SaveKind kind) const override;
  bool HoldsThumbnail() const override { return true; }
  void OptionsDialog(const TImageDocument& document) override;

private:
  bool FirstAlphaIsTransparency(const TImageDocument& document) const override;
  ImageResourceBlocks Read(TImageDocument& document, TDiskFile& file) override;
  FilePreview ReadPreview(TDiskFile& file, LongPoint largestSize) const override;
  void Write(TImageDocument& document, ImageResourceBlocks blocks, TDiskFile& file) override;

  std::optional<TIFFOptions> options_;  // the one in the format list has none of its own
};

// Keeps the last options, and the place of their dialog, between runs.
void InstallTIFFOptions(Features& features);
