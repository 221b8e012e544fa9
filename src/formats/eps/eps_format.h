#pragma once

#include <optional>

#include "document/file_contents/photo_format.h"
#include "formats/eps/eps_options.h"

// Saves images of every mode that can be printed. It opens bitmap, grey and RGB files that describe their
// pixels as its own do, and those of the JPEG compressor; of any other, the preview.
class TEPSFormat final : public TPhotoFormat {
public:
  TEPSFormat();

  EPSOptions Options() const { return options_.value_or(LastEPSOptions()); }
  void SetOptions(const EPSOptions& options) { options_ = options; }

  std::unique_ptr<TFileFormat> CloneFormat() const override;
  std::vector<ExtensionCode> GetExtensions() const override { return {ExtensionCode("EPS")}; }
  bool ConfirmByContent(const TDiskFile& file) const override;

  bool CanWrite() const override { return true; }
  bool CanWriteDocument(const TImageDocument& document, SaveKind kind) const override;
  int CountChannelsToSave(const TImageDocument& document) const override;
  bool HoldsThumbnail() const override { return true; }
  bool SaveNeedsDialog(const TImageDocument&) const override { return source_ != Source::kPostScript; }
  void OptionsDialog(const TImageDocument& document) override;

private:
  // Of the document's pixels: reading the file again goes the same way, and asks nothing.
  enum class Source { kUnknown, kPostScript, kPreview };

  bool WritesDotRange() const override { return true; }
  ImageResourceBlocks Read(TImageDocument& document, TDiskFile& file) override;
  FilePreview ReadPreview(TDiskFile& file, LongPoint largestSize) const override;
  void Write(TImageDocument& document, ImageResourceBlocks blocks, TDiskFile& file) override;

  ImageResourceBlocks ReadPostScript(TImageDocument& document, TDiskFile& file);

  std::optional<EPSOptions> options_;  // the one in the format list has none of its own
  Source source_ = Source::kUnknown;
};

// For Open As: the preview of a file, whatever else it holds.
class TEPSPreviewFormat final : public TPhotoFormat {
public:
  TEPSPreviewFormat();

  std::unique_ptr<TFileFormat> CloneFormat() const override;
  int GetSortPriority() const override { return -200; }
  std::vector<ExtensionCode> GetExtensions() const override { return {ExtensionCode("EPS")}; }
  bool ConfirmByContent(const TDiskFile&) const override { return false; }

private:
  ImageResourceBlocks Read(TImageDocument& document, TDiskFile& file) override;
  void Write(TImageDocument& document, ImageResourceBlocks blocks, TDiskFile& file) override;
};
