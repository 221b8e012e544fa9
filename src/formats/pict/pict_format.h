#pragma once

#include <optional>

#include "document/file_contents/photo_format.h"
#include "formats/pict/pict_codec.h"

class Features;

// Opens only pictures that are made of pixels. A photo is saved in the depth that it came in, as long as
// nothing was done to it.
class TPICTFormat final : public TPhotoFormat {
public:
  TPICTFormat();

  PICTOptions Options() const;
  void SetOptions(const PICTOptions& options) {
    options_ = options;
    followsFile_ = false;
  }

  std::unique_ptr<TFileFormat> CloneFormat() const override;
  std::vector<ExtensionCode> GetExtensions() const override;
  bool ConfirmByContent(const TDiskFile& file) const override;

  bool CanWrite() const override { return true; }
  bool CanWriteDocument(const TImageDocument& document, SaveKind kind) const override;
  int CountChannelsToSave(const TImageDocument& document) const override;

private:
  bool HoldsCaption(const TImageCaption& /*caption*/) const override { return false; }
  ImageResourceBlocks Read(TImageDocument& document, TDiskFile& file) override;
  void Write(TImageDocument& document, ImageResourceBlocks blocks, TDiskFile& file) override;

  std::optional<PICTOptions> options_;  // without them, those of the preferences hold
  bool followsFile_ = false;
};

void InstallPICTOptions(Features& features);
