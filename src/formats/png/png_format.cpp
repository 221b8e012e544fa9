/*
 * Connects the PNG codec to the application's list of file formats. Opening decodes the file to a
 * Raster that is given to the document; saving merges the document into a Raster, adds details and
 * texts, and encodes it. Previews take the same decoding path, but with a limit on the pixels.
 */
#include "formats/png/png_format.h"

#include "codes/formats/raster.h"
#include "document/image/image_document.h"
#include "formats/details/details.h"
#include "formats/png/png_codec.h"
#include "formats/raster/decoded_preview.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "foundation/streams/file_stream.h"

TPNGFormat::TPNGFormat() : TPhotoFormat(kTextPngFormat) {}

std::unique_ptr<TFileFormat> TPNGFormat::CloneFormat() const {
  return std::make_unique<TPNGFormat>(*this);
}

std::vector<ExtensionCode> TPNGFormat::GetExtensions() const {
  return {ExtensionCode("PNG")};
}

bool TPNGFormat::ConfirmByContent(const TDiskFile& file) const {
  TByteReader reader(std::make_unique<TReadOnlyFileStream>(file));
  return StartsAsPNG(reader);
}

bool TPNGFormat::HoldsMoreThanPhoto(const TDiskFile& file) const {
  TByteReader reader(std::make_unique<TReadOnlyFileStream>(file));
  return IsAnimatedPNG(reader);
}

bool TPNGFormat::CanWriteDocument(const TImageDocument& document, SaveKind kind) const {
  if (!IsRasterMode(document.Mode())) return false;
  // A copy may lose layers and extra channels, because Write merges them. A plain save may not, so
  // it needs one picture and no channels besides the colours.
  return kind == SaveKind::kCopy ||
         (IsOnePicture(*document.ImageData()) && document.CountChannels() == document.CountColorChannels());
}

int TPNGFormat::CountChannelsToSave(const TImageDocument& document) const {
  return document.CountColorChannels();
}

ImageResourceBlocks TPNGFormat::Read(TImageDocument& document, TDiskFile& file) {
  TByteReader reader(file);
  ReadPNG(reader).GiveTo(document);
  // The picture's details travel inside the Raster, so no resource blocks are handed back.
  return {};
}

FilePreview TPNGFormat::ReadPreview(TDiskFile& file, LongPoint largestSize) const {
  TByteReader reader(file);
  return PreviewByDecoding(largestSize, [&](TImageDocument& document, int64_t mostPixels) {
    ReadPNG(reader, mostPixels).GiveTo(document);
  });
}

void TPNGFormat::Write(TImageDocument& document, ImageResourceBlocks /*blocks*/, TDiskFile& file) {
  TByteWriter writer(file);
  Raster raster = Raster::Merged(document);
  // Details and texts are set on the merged raster before encoding, as WritePNG sees nothing of
  // the document.
  raster.details = DetailsToSave(document);
  raster.texts = document.Properties().foreign.pngTexts;
  WritePNG(raster, writer);
  writer.Flush();
}
