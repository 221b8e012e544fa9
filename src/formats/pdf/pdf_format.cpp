/*
 * Ties PDF into the program's file formats: it recognises the files, decides which documents can
 * be saved, and passes the work to a reader and two writers. Its methods branch on whether a
 * document has project pages. Those go to WriteProjectPages and cannot be reopened, while a photo
 * takes the usual way of TPhotoFormat to WritePDFImage.
 */
#include "formats/pdf/pdf_format.h"

#include <array>

#include "codes/formats/pdf.h"
#include "document/image/image_document.h"
#include "formats/pdf/pdf_reader.h"
#include "formats/pdf/pdf_writer.h"
#include "formats/pdf/project_pages_writer.h"
#include "foundation/files/disk_file.h"

namespace {

bool IsProject(const TImageDocument& document) {
  return document.Properties().projectPages != nullptr;
}

}  // namespace

TPDFFormat::TPDFFormat() : TPhotoFormat(kTextPdfFormat) {}

std::unique_ptr<TFileFormat> TPDFFormat::CloneFormat() const {
  return std::make_unique<TPDFFormat>(*this);
}

bool TPDFFormat::ConfirmByContent(const TDiskFile& file) const {
  constexpr std::array<uint8_t, 5> kPdfStart = {'%', 'P', 'D', 'F', '-'};
  std::array<uint8_t, kPdfStart.size()> start;
  file.ReadData(0, start);
  return start == kPdfStart;
}

bool TPDFFormat::CanReopen(const TImageDocument& document) const {
  return !IsProject(document) && TPhotoFormat::CanReopen(document);
}

bool TPDFFormat::CanWriteDocument(const TImageDocument& document, SaveKind kind) const {
  // Saving other than as a copy must lose nothing: an RGB photo with one extra channel has 4
  // against 3 and can only be copied. Depth and mode are required for either kind.
  const bool holdsAll = document.IsFlat() && document.CountChannels() == document.CountColorChannels();
  return (kind == SaveKind::kCopy || holdsAll) && document.Depth() == 8 && document.Mode() == ImageMode::kRGB;
}

int TPDFFormat::CountChannelsToSave(const TImageDocument& document) const {
  return document.CountColorChannels();
}

ImageResourceBlocks TPDFFormat::Read(TImageDocument& document, TDiskFile& file) {
  return ReadPDFImage(document, file);
}

std::unique_ptr<TImageDocument> TPDFFormat::CopyToWrite(const TImageDocument& document) const {
  // Null for a project, whose pages are made from the document that Write is given.
  return IsProject(document) ? nullptr : TPhotoFormat::CopyToWrite(document);
}

void TPDFFormat::Write(TImageDocument& document, ImageResourceBlocks blocks, TDiskFile& file) {
  // The resource blocks go only to the writer for photos.
  if (IsProject(document)) return WriteProjectPages(document, file);
  WritePDFImage(document, blocks, file);
}
