#pragma once

#include <functional>
#include <string>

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

// Gives a new document all that the drawing holds. While it is empty, a drawing opens as its bare shapes.
using TemplateReadHook = std::function<void(TImageDocument& document, std::string drawing)>;
TemplateReadHook& GetTemplateReadHook();

std::string ReadDrawingFile(const TDiskFile& file);
