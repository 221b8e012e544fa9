#include "formats/formats.h"

#include <memory>

#include "document/formats/format_list.h"
#include "formats/jpeg/jpeg_format.h"
#include "formats/native/native_format.h"

void RegisterFileFormats() {
  FileFormats formats;
  formats.push_back(std::make_unique<TJPEGFileFormat>());
  BuildFileFormatList(std::move(formats), NewLayeredFormats());
}
