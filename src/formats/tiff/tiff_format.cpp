/*
 * Joins the TIFF codec to the application: it recognizes files, opens and saves documents, makes
 * previews and asks for the options. ReadTIFFImage and WriteTIFFImage do the work on the pixels,
 * while the methods here choose the options, turn some failures into alerts and look through the
 * directories. Options come from the format object if it has its own, and otherwise from the
 * shared ones in Features, which InstallTIFFOptions sets up and so has to run before they are
 * needed.
 */
#include "formats/tiff/tiff_format.h"

#include <algorithm>
#include <tuple>

#include "codes/formats/native.h"
#include "codes/formats/tiff.h"
#include "document/file_contents/document_thumbnail.h"
#include "document/image/image_document.h"
#include "formats/details/details.h"
#include "formats/raster/decoded_preview.h"
#include "formats/tiff/directory.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/paths.h"
#include "foundation/preferences/field_exchange.h"
#include "foundation/services.h"
#include "foundation/streams/file_stream.h"
#include "framework/dialogs/form.h"
#include "framework/features/features.h"

namespace {

constexpr FourCharCode kDialogPosition = "tifL"_code;
constexpr int kMostPages = 1000;  // the list in a damaged file may have no end

// Strips are fetched from all over the file, so reading ahead would be wasted.
TByteReader ReaderOf(const TDiskFile& file) {
  return TByteReader(std::make_unique<TReadOnlyFileStream>(file));
}

// The picture is empty if there is none, or if another program has turned the photo since.
FilePreview ReadStoredPreview(TByteReader& reader, LongPoint largestSize) {
  const tif::Directory directory(reader);
  const auto sideOf = [&](tif::Tag tag) {
    // A side that the file doesn't give counts as 1.
    return static_cast<int32_t>(directory.Integer(tag, {1, INT32_MAX}).value_or(1));
  };
  FilePreview preview{.imageSize = {sideOf(tif::Tag::kImageLength), sideOf(tif::Tag::kImageWidth)}};
  if (directory.Integer(tif::Tag::kOrientation).value_or(1) != 1) return preview;
  // A failure in the resources is dropped on purpose: the thumbnail stays empty, and ReadPreview
  // goes on to decode the photo.
  std::ignore = Protect([&] {
    const ImageResourceBlocks blocks = ReadImageResources(directory.Bytes(tif::Tag::kImageResources));
    preview.thumbnail = ReadThumbnailOfBlocks(blocks, largestSize);
  });
  return preview;
}

// One side is enough, since a picture scaled to fit touches the room on one side only. For a photo
// of 100 by 300, a thumbnail of 42 by 128 fills a room of 64 by 64 but not one of 240 by 240. The
// size of the photo caps the demand, so a small photo needn't fill a large room.
bool Fills(const FilePreview& preview, LongPoint room) {
  const LongPoint size = preview.thumbnail.Size();
  return size.v >= std::min(room.v, preview.imageSize.v) || size.h >= std::min(room.h, preview.imageSize.h);
}

// A smaller copy and a mask are no loss.
bool HoldsPicture(const tif::Directory& directory) {
  // Without the tag the kind is 0, which is a picture. Other bits don't matter: 2 still counts as
  // a picture, but 3 does not, because it includes kReducedCopy.
  const uint32_t kind = directory.Integer(tif::Tag::kNewSubfileType, {0, UINT32_MAX}).value_or(0);
  return (kind & (tif::kReducedCopy | tif::kMask)) == 0;
}

}  // namespace

// The byte order goes through a local Boolean and back, so that the same code serves both reading
// and writing the fields. Their sequence is the stored form; swapping them would misread saved
// preferences.
void TIFFOptions::Exchange(FieldExchange& fields) {
  bool isLittleEndian = order == ByteOrder::kLittleEndian;
  fields.Boolean(isLittleEndian);
  order = isLittleEndian ? ByteOrder::kLittleEndian : ByteOrder::kBigEndian;
  fields.Boolean(lzw);
}

TTIFFFormat::TTIFFFormat() : TPhotoFormat(kTextTiffFormat) {}

TIFFOptions TTIFFFormat::Options() const {
  return options_.value_or(GetFeatures().Shared<TIFFOptions>());
}

std::unique_ptr<TFileFormat> TTIFFFormat::CloneFormat() const {
  auto clone = std::make_unique<TTIFFFormat>(*this);
  // Fixes the options in the clone, so that a later change of the shared ones doesn't reach it.
  clone->SetOptions(Options());
  return clone;
}

std::vector<ExtensionCode> TTIFFFormat::GetExtensions() const {
  return {ExtensionCode("TIF")};
}

// The big kind too: reading it tells the user what the trouble is.
bool TTIFFFormat::ConfirmByContent(const TDiskFile& file) const {
  TByteReader reader = ReaderOf(file);
  const uint16_t mark = reader.ReadUnsignedShort();
  if (mark != tif::kLittleEndianMark && mark != tif::kBigEndianMark) return false;
  // Has to come before the version is read, or 42 would come out as 0x2A00.
  if (mark == tif::kLittleEndianMark) reader.SetByteOrder(ByteOrder::kLittleEndian);
  const uint16_t version = reader.ReadUnsignedShort();
  return version == tif::kVersion || version == tif::kBigVersion;
}

bool TTIFFFormat::HoldsMoreThanPhoto(const TDiskFile& file) const {
  TByteReader reader = ReaderOf(file);
  const tif::Directory photo(reader);
  if (std::ranges::any_of(photo.Subdirectories(tif::Tag::kSubDirectories), HoldsPicture)) return true;
  std::optional<tif::Directory> page = photo.Next();
  // The photo itself is page 1, so at most 999 further pages are looked at, even if the
  // directories form a ring.
  for (int count = 1; page && count < kMostPages; ++count) {
    if (HoldsPicture(*page)) return true;
    page = page->Next();
  }
  return false;
}

bool TTIFFFormat::CanWriteDocument(const TImageDocument& document, SaveKind kind) const {
  const ImageMode mode = document.Mode();
  // ImageData is looked at only for a layered document in a raster mode. A copy may lose layers,
  // so holdsAll doesn't bind it, but the mode has to suit in either case.
  const bool holdsAll = document.IsFlat() || (IsRasterMode(mode) && IsOnePicture(*document.ImageData()));
  return (kind == SaveKind::kCopy || holdsAll) &&
         (IsRasterMode(mode) || mode == ImageMode::kCMYK || mode == ImageMode::kLab);
}

bool TTIFFFormat::FirstAlphaIsTransparency(const TImageDocument& document) const {
  return IsSavedWithTransparency(document);
}

void TTIFFFormat::OptionsDialog(const TImageDocument&) {
  TIFFOptions options = Options();
  Form form(kViewTiffOptions);
  form.Choice("byte"_code, options.order, {ByteOrder::kLittleEndian, ByteOrder::kBigEndian});
  form.Check("lzw "_code, options.lzw);
  form.Run(GetFeatures().SectionWithCode<TSettingsRecord>(kDialogPosition));
  // Set after the form has run, for this format and as the shared default at once.
  options_ = GetFeatures().Shared<TIFFOptions>() = options;
}

ImageResourceBlocks TTIFFFormat::Read(TImageDocument& document, TDiskFile& file) {
  const auto tell = [&](AlertNumber alert) {
    GetServices().showAlert({alert, {ReduceToFileName(file.Path())}});
  };
  TByteReader reader = ReaderOf(file);
  TIFFContents contents;
  // An unsupported mode gets its own alert here and goes on as kErrReported; other failures pass
  // through unchanged. options_ is set only after a successful read.
  if (const auto failure = Protect([&] { contents = ReadTIFFImage(document, reader); })) {
    if (failure->code != kErrTiffModeNotOpened) throw *failure;
    tell(kAlertModeNotOpened);
    RaiseFailure(kErrReported);
  }
  if (contents.hadTooManyChannels) tell(kAlertTooManyChannels);
  options_ = contents.options;
  return std::move(contents.blocks);
}

// The stored picture is small. It serves where nobody would see a difference, and for a photo that can't be
// decoded: one of printing inks, or too large.
FilePreview TTIFFFormat::ReadPreview(TDiskFile& file, LongPoint largestSize) const {
  TByteReader reader = ReaderOf(file);
  FilePreview stored = ReadStoredPreview(reader, largestSize);
  if (Fills(stored, largestSize)) return stored;

  // Reading the directory has moved the stream, and ReadTIFFImage starts from wherever it stands.
  reader.Seek(0);
  FilePreview decoded;
  const auto failure = Protect([&] {
    decoded = PreviewByDecoding(largestSize, [&](TImageDocument& document, int64_t mostPixels) {
      ReadTIFFImage(document, reader, mostPixels);
    });
  });
  if (!failure) return decoded;
  // With no thumbnail to fall back on, the caller gets the failure of the decoding.
  if (stored.thumbnail.IsEmpty()) throw *failure;
  return stored;
}

void TTIFFFormat::Write(TImageDocument& document, ImageResourceBlocks blocks, TDiskFile& file) {
  TByteWriter writer(file);
  WriteTIFFImage(Options(), document, writer, blocks, DetailsToSave(document));
  writer.Flush();
}

void InstallTIFFOptions(Features& features) {
  features.Remember<TIFFOptions>("tiff"_code, 4);
  features.Section<TSettingsRecord>(kDialogPosition);
}
