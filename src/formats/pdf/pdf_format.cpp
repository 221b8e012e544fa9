#include "formats/pdf/pdf_format.h"

#include <array>

#include "codes/formats/pdf.h"
#include "document/image/image_document.h"
#include "formats/pdf/pdf_reader.h"
#include "formats/pdf/pdf_writer.h"
#include "foundation/files/disk_file.h"

TPDFFormat::TPDFFormat() : TFileFormat(kTextPdfFormat) {}

std::unique_ptr<TFileFormat> TPDFFormat::CloneFormat() const {
  return std::make_unique<TPDFFormat>(*this);
}

bool TPDFFormat::ConfirmByContent(const TDiskFile& file) const {
  constexpr std::array<uint8_t, 5> kPdfStart = {'%', 'P', 'D', 'F', '-'};
  std::array<uint8_t, kPdfStart.size()> start;
  file.ReadData(0, start);
  return start == kPdfStart;
}

bool TPDFFormat::CanWriteDocument(const TImageDocument& document, SaveKind kind) const {
  const bool holdsAll = document.IsFlat() && document.CountChannels() == document.CountColorChannels();
  return (kind == SaveKind::kCopy || holdsAll) && document.Depth() == 8 && document.Mode() == ImageMode::kRGB;
}

int TPDFFormat::CountChannelsToSave(const TImageDocument& document) const {
  return document.CountColorChannels();
}

ImageResourceBlocks TPDFFormat::Read(TImageDocument& document, TDiskFile& file) {
  return ReadPDFImage(document, file);
}

void TPDFFormat::Write(TImageDocument& document, ImageResourceBlocks blocks, TDiskFile& file) {
  WritePDFImage(document, blocks, file);
}
