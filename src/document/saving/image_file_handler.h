#pragma once

#include <filesystem>
#include <memory>
#include <optional>

#include "document/saving/save_dialog.h"
#include "framework/documents/file_handler.h"

class TFileFormat;
class TImageDocument;

// Reads and saves an image document through its file format.
class TImageFileHandler : public TFileHandler {
public:
  explicit TImageFileHandler(TImageDocument& document);

  // Asks for a name and the format's options, unless it is a plain Save that needs neither.
  void Save(SaveKind kind) override;
  // With a dialog that offers no other format. Answers where the file is.
  std::filesystem::path SaveInFormat(const TFileFormat& format, SaveKind kind);
  // Without any dialog. Unless it is a copy, `format` becomes the document's.
  void SaveTo(const std::filesystem::path& path, std::unique_ptr<TFileFormat> format, SaveKind kind,
              AlphaChannels alphaChannels = AlphaChannels::kIncluded,
              LayersOfCopy layers = LayersOfCopy::kKept);

private:
  void DoRead(TDiskFile& file) override;
  void DoRevert(TDiskFile& file) override;

  std::unique_ptr<TImageDocument> ReadFresh(TDiskFile& file) const;
  bool CanSaveWithoutAsking() const;
  std::filesystem::path AskAndSave(SaveKind kind, SaveChoice proposal);
  SaveChoice ProposeChoice(const TFileFormat& format, SaveKind kind) const;
  const TFileFormat& ProposeFormat(SaveKind kind) const;
  bool StoresThumbnail() const;
  void Write(const std::filesystem::path& path, TFileFormat& format, SaveKind kind,
             AlphaChannels alphaChannels, LayersOfCopy layers);

  TImageDocument& image_;
  std::optional<bool> storesThumbnail_;  // as the user chose it for this document
};
