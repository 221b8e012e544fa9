#include "formats/formats.h"

#include <memory>

#include "document/formats/format_list.h"
#include "formats/jpeg/jpeg_format.h"

void RegisterFileFormats() {
  std::vector<std::unique_ptr<TFileFormat>> formats;
  formats.push_back(std::make_unique<TJPEGFileFormat>());
  BuildFileFormatList(std::move(formats));
}
