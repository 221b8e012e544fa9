/*
 * Joins the PICT codec to the program's list of file formats. It puts the file header before the
 * picture, decides which documents may be saved, and chooses the options for a save. Reading notes
 * the depth of the picture, and a later Write uses it again unless the document was changed in
 * between.
 */
#include "formats/pict/pict_format.h"

#include <bit>

#include "codes/formats/pict.h"
#include "document/image/image_document.h"
#include "formats/pict/pixel_map.h"
#include "formats/raster/raster.h"
#include "foundation/preferences/field_exchange.h"
#include "foundation/streams/file_stream.h"
#include "framework/features/features.h"

namespace {

// For any program to use as it likes.
constexpr int kFileHeaderSize = 512;

}  // namespace

// The limits still let through depths that do not exist, so each is rounded up to a power of two:
// 17 to 31 become 32, and 3 becomes 4.
void PICTOptions::Exchange(FieldExchange& fields) {
  fields.Boolean(jpeg);
  fields.Long(jpegQuality);
  fields.Short(rgbDepth, 16, 32);
  fields.Short(greyDepth, 2, 8);
  for (int* depth : {&rgbDepth, &greyDepth}) *depth = static_cast<int>(std::bit_ceil(unsigned(*depth)));
}

TPICTFormat::TPICTFormat() : TPhotoFormat(kTextPictFormat) {}

PICTOptions TPICTFormat::Options() const {
  return options_.value_or(GetFeatures().Shared<PICTOptions>());
}

std::unique_ptr<TFileFormat> TPICTFormat::CloneFormat() const {
  return std::make_unique<TPICTFormat>(*this);
}

std::vector<ExtensionCode> TPICTFormat::GetExtensions() const {
  return {ExtensionCode("PIC"), ExtensionCode("PCT")};
}

// Looks behind the file header, whose bytes prove nothing.
bool TPICTFormat::ConfirmByContent(const TDiskFile& file) const {
  TByteReader reader(std::make_unique<TReadOnlyFileStream>(file));
  reader.Skip(kFileHeaderSize);
  return StartsAsPICT(reader);
}

bool TPICTFormat::CanWriteDocument(const TImageDocument& document, SaveKind kind) const {
  // A plain Save lets the user choose another format. Who chooses this one is told why it fails.
  const int mostBits = document.Mode() == ImageMode::kRGB ? 32 : document.Depth();
  if (kind == SaveKind::kSave &&
      pict::RowBytesFor(document.GetBounds().Width(), mostBits) > pict::kLongestRow)
    return false;
  // Extra layers or channels would be lost, so such a document can be saved only as a copy.
  const bool holdsAll = document.IsFlat() && document.CountChannels() == CountPICTChannels(document);
  return IsRasterMode(document.Mode()) && document.Depth() <= 8 && (holdsAll || kind == SaveKind::kCopy);
}

int TPICTFormat::CountChannelsToSave(const TImageDocument& document) const {
  return CountPICTChannels(document);
}

ImageResourceBlocks TPICTFormat::Read(TImageDocument& document, TDiskFile& file) {
  TByteReader reader(file);
  reader.Skip(kFileHeaderSize);
  const int depth = ReadPICT(document, reader);
  // Starts from the options in force, so that the fields which the picture does not tell keep
  // their values. Just the depth of its own mode is then replaced.
  options_ = Options();
  if (document.Mode() == ImageMode::kGreyscale) options_->greyDepth = depth;
  if (document.Mode() == ImageMode::kRGB) options_->rgbDepth = depth;
  followsFile_ = true;
  return {};
}

void TPICTFormat::Write(TImageDocument& document, ImageResourceBlocks /*blocks*/, TDiskFile& file) {
  // A few colours are enough only for what was made of them.
  if (followsFile_ && document.IsChanged()) options_.reset();
  TByteWriter writer(file);
  writer.WriteZeros(kFileHeaderSize);
  WritePICT(document, writer, Options());
  writer.Flush();
}

void InstallPICTOptions(Features& features) {
  features.Remember<PICTOptions>("pict"_code, 6);
}
