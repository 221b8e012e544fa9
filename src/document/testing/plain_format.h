#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>

#include "codes/foundation/text.h"
#include "document/file_contents/photo_format.h"
#include "document/image/image_document.h"

// The simplest format that loses nothing of a flat 8-bit image: a header, then one channel after the other.
class TPlainFormat : public TPhotoFormat {
public:
  TPlainFormat() : TPhotoFormat(kTextUntitled) {}

  std::unique_ptr<TFileFormat> CloneFormat() const override { return std::make_unique<TPlainFormat>(*this); }
  std::vector<ExtensionCode> GetExtensions() const override { return {ExtensionCode("pln")}; }
  bool ConfirmByContent(const TDiskFile& file) const override;
  bool CanRead() const override { return !isExportOnly; }
  bool CanWrite() const override { return true; }
  bool CanWriteDocument(const TImageDocument& document, SaveKind kind) const override;
  bool HoldsLayers() const override { return holdsLayers; }
  bool SaveNeedsDialog(const TImageDocument& /*document*/) const override { return needsDialog; }
  void OptionsDialog(const TImageDocument& /*document*/) override { askForOption(option); }

  uint8_t option = 0;  // kept in the file
  bool isExportOnly = false;
  bool needsDialog = false;
  bool holdsLayers = false;  // it only says so, and writes the target layer
  std::function<void(uint8_t& option)> askForOption = [](uint8_t&) {};
  // When the first channel is in the file and the others are not.
  std::function<void()> whileWriting = [] {};

private:
  ImageResourceBlocks Read(TImageDocument& document, TDiskFile& file) override;
  void Write(TImageDocument& document, ImageResourceBlocks blocks, TDiskFile& file) override;
};

// A file with the pixels of NewNoiseDocument.
void PutPlainPhoto(const std::filesystem::path& path, LongPoint size, uint32_t seed);
std::unique_ptr<TImageDocument> ReadPlainPhoto(const std::filesystem::path& path,
                                               const TFileFormat& format = TPlainFormat());
