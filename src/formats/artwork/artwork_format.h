#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "document/file_contents/photo_format.h"

// Opens a drawing as a project. It is never written.
class TModuleImportFormat final : public TPhotoFormat {
public:
  TModuleImportFormat();

  std::unique_ptr<TFileFormat> CloneFormat() const override;
  std::vector<ExtensionCode> GetExtensions() const override;
  bool ConfirmByContent(const TDiskFile& file) const override;

private:
  ImageResourceBlocks Read(TImageDocument& document, TDiskFile& file) override;
  void Write(TImageDocument&, ImageResourceBlocks, TDiskFile&) override;
};

void ReadBareShapes(TImageDocument& document, std::string_view drawing);

// One of the features' shared objects.
struct ArtworkHooks {
  // Gives a new document all that the drawing holds.
  std::function<void(TImageDocument& document, std::string drawing)> readTemplate = ReadBareShapes;
};

std::string ReadDrawingFile(const TDiskFile& file);
