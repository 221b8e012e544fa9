/*
 * Connects the BMP codec with documents and files. Opening decodes into a raster that is then
 * handed to the document, a preview does the same under a limit of pixels, and saving flattens the
 * document first. What a flat picture of 8 bits cannot hold keeps a document from being saved this
 * way, except as a copy.
 */
#include "formats/bmp/bmp_format.h"

#include "codes/formats/raster.h"
#include "document/image/image_document.h"
#include "formats/bmp/bmp_codec.h"
#include "formats/raster/decoded_preview.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "foundation/streams/file_stream.h"

TBMPFormat::TBMPFormat() : TPhotoFormat(kTextBmpFormat) {}

std::unique_ptr<TFileFormat> TBMPFormat::CloneFormat() const {
  return std::make_unique<TBMPFormat>(*this);
}

std::vector<ExtensionCode> TBMPFormat::GetExtensions() const {
  return {ExtensionCode("BMP")};
}

bool TBMPFormat::ConfirmByContent(const TDiskFile& file) const {
  TByteReader reader(std::make_unique<TReadOnlyFileStream>(file));
  return StartsAsBMP(reader);
}

bool TBMPFormat::CanWriteDocument(const TImageDocument& document, SaveKind kind) const {
  // Layers, deeper samples or a channel beyond the colours would be lost. Such a document may be
  // written as a copy, but the mode must be one that a raster can have in either case.
  const bool holdsAll =
      document.IsFlat() && document.Depth() <= 8 && document.CountChannels() == document.CountColorChannels();
  return IsRasterMode(document.Mode()) && (holdsAll || kind == SaveKind::kCopy);
}

int TBMPFormat::CountChannelsToSave(const TImageDocument& document) const {
  return document.CountColorChannels();
}

ImageResourceBlocks TBMPFormat::Read(TImageDocument& document, TDiskFile& file) {
  TByteReader reader(file);
  // The raster is complete before the document gets it, so a damaged file fails without having
  // changed the document.
  ReadBMP(reader).GiveTo(document);
  return {};
}

FilePreview TBMPFormat::ReadPreview(TDiskFile& file, LongPoint largestSize) const {
  TByteReader reader(file);
  return PreviewByDecoding(largestSize, [&](TImageDocument& document, int64_t mostPixels) {
    // The limit reaches the allocation of the raster, so a picture that is too large for a preview
    // is refused before its pixels are read.
    ReadBMP(reader, mostPixels).GiveTo(document);
  });
}

void TBMPFormat::Write(TImageDocument& document, ImageResourceBlocks /*blocks*/, TDiskFile& file) {
  TByteWriter writer(file);
  WriteBMP(Raster::Flattened(document), writer);
  writer.Flush();
}
