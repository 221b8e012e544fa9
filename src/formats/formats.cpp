/*
 * Creates the handlers for file formats such as BMP, JPEG, PNG and PDF, gathers them in one list,
 * and passes it to BuildFileFormatList together with what NewLayeredFormats returns.
 */
#include "formats/formats.h"

#include <memory>

#include "document/formats/format_list.h"
#include "formats/artwork/artwork_format.h"
#include "formats/bmp/bmp_format.h"
#include "formats/eps/eps_format.h"
#include "formats/jpeg/jpeg_format.h"
#include "formats/native/native_format.h"
#include "formats/pdf/pdf_format.h"
#include "formats/pict/pict_format.h"
#include "formats/png/png_format.h"
#include "formats/tiff/tiff_format.h"

void RegisterFileFormats() {
  FileFormats formats;
  formats.push_back(std::make_unique<TBMPFormat>());
  formats.push_back(std::make_unique<TJPEGFileFormat>());
  formats.push_back(std::make_unique<TPICTFormat>());
  formats.push_back(std::make_unique<TPNGFormat>());
  formats.push_back(std::make_unique<TTIFFFormat>());
  formats.push_back(std::make_unique<TEPSFormat>());
  formats.push_back(std::make_unique<TEPSPreviewFormat>());
  formats.push_back(std::make_unique<TPDFFormat>());
  formats.push_back(std::make_unique<TModuleImportFormat>());
  // The formats are held by unique pointers, so the list has to be moved, and formats must not be
  // used after this call.
  BuildFileFormatList(std::move(formats), NewLayeredFormats());
}
