/*
 * Opens, previews and saves layered documents, and makes the entries that stand for them in the
 * format list. A read starts with the header, whose signature and version choose how the rest is
 * loaded; what had to be dropped gathers as notices in the StoredImage, and the user hears of it
 * once the document is filled. A save settles which merged image goes into the file and leaves the
 * bytes to native::WriteImage. The resource blocks pass through in both directions, and the
 * foreign ones among them wait in the document's properties between a read and a save.
 */
#include "formats/native/native_format.h"

#include <array>

#include "codes/formats/native.h"
#include "document/file_contents/document_thumbnail.h"
#include "document/image/image_document.h"
#include "formats/details/details.h"
#include "formats/native/native_writer.h"
#include "formats/native/segments.h"
#include "formats/native/stored_image.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/paths.h"
#include "foundation/services.h"
#include "foundation/streams/byte_reader.h"
#include "shell/preferences_record.h"

namespace {

// False if rows were damaged.
bool LoadAnyLayout(TDiskFile& file, TByteReader& reader, native::StoredImage& image,
                   TImageDocument& document) {
  // The signature has to be asked first: a first segment carries version 1 too and would otherwise
  // be read as a file with layers.
  if (image.header.signature == native::kFirstSegmentSignature) {
    return native::LoadSegmentedImage(file, reader, image, document);
  }
  if (image.header.version == native::kSheetsVersion) {
    native::ReadSheetsLayout(reader, image);
  } else {
    native::ReadLayersLayout(reader, image);
  }
  return native::LoadImage(file, image, document);
}

}  // namespace

TLayeredDocFormat::TLayeredDocFormat() : TPhotoFormat(kTextMarrowickFormat) {}

std::unique_ptr<TFileFormat> TLayeredDocFormat::CloneFormat() const {
  return std::make_unique<TLayeredDocFormat>(*this);
}

std::vector<ExtensionCode> TLayeredDocFormat::GetExtensions() const {
  return {ExtensionCode("KVD")};
}

// A later segment too: reading it tells the user what to open instead.
bool TLayeredDocFormat::ConfirmByContent(const TDiskFile& file) const {
  std::array<uint8_t, 4> start;
  file.ReadData(0, start);
  const FourCharCode signature = TByteReader(start).ReadCode();
  return signature == native::kSignature || signature == native::kFirstSegmentSignature ||
         signature == native::kLaterSegmentSignature;
}

bool TLayeredDocFormat::FirstAlphaIsTransparency(const TImageDocument& document) const {
  return GetPreferences().flatOption && !document.IsFlat() &&
         document.ImageData()->AllVisibleLayersTransparent();
}

ImageResourceBlocks TLayeredDocFormat::Read(TImageDocument& document, TDiskFile& file) {
  TByteReader reader(file);
  native::StoredImage image(native::FileHeader::Read(reader));
  const bool isSound = LoadAnyLayout(file, reader, image, document);

  const auto tell = [&](AlertNumber alert) {
    return GetServices().showAlert({alert, {ReduceToFileName(file.Path())}});
  };
  for (const AlertNumber notice : image.notices) tell(notice);
  // Noted before the question, so it holds whichever button is pressed.
  if (!isSound || !image.notices.empty()) NoteLeftBehind();
  // The failure is silent because the user has just chosen to stop.
  if (!isSound && tell(kAlertDamagedRows) != kFirstButton) RaiseFailure(kErrSilent);
  // Must come before the return, which moves the blocks out of the header.
  TakeForeignBlocks(image.header.blocks, document.Properties().foreign);
  return std::move(image.header.blocks);
}

// Stops behind the header and its blocks, so the cost doesn't grow with the layers or pixels.
FilePreview TLayeredDocFormat::ReadPreview(TDiskFile& file, LongPoint largestSize) const {
  TByteReader reader(file);
  const auto header = native::FileHeader::Read(reader);
  return {ReadThumbnailOfBlocks(header.blocks, largestSize), header.size};
}

void TLayeredDocFormat::Write(TImageDocument& document, ImageResourceBlocks blocks, TDiskFile& file) {
  auto merged = GetPreferences().flatOption ? native::MergedImage::kFlattened : native::MergedImage::kBlank;
  // FirstAlphaIsTransparency requires flatOption itself, so this can replace kFlattened but never
  // kBlank.
  if (FirstAlphaIsTransparency(document)) merged = native::MergedImage::kFlattenedWithTransparency;
  // Has to precede WriteImage, which is given the blocks for good.
  AddForeignBlocks(document, blocks);
  native::WriteImage(document, std::move(blocks), merged, file);
}

// Without this override a clone would be a plain TLayeredDocFormat and lose its dialog and
// extensions.
std::unique_ptr<TFileFormat> TNativeDocFormat::CloneFormat() const {
  return std::make_unique<TNativeDocFormat>(*this);
}

std::vector<ExtensionCode> TNativeDocFormat::GetExtensions() const {
  return {ExtensionCode("KQD"), ExtensionCode("ZYD")};
}

FileFormats NewLayeredFormats() {
  using Dialog = TNativeDocFormat::Dialog;
  FileFormats formats;
  // The three entries differ in name and dialog alone. One is for opening, so the open dialog
  // doesn't show the same files three times.
  formats.push_back(std::make_unique<TNativeDocFormat>(kTextNativeOpenFormat, Dialog::kOpen));
  formats.push_back(std::make_unique<TNativeDocFormat>(kTextNativeFormat, Dialog::kSave));
  formats.push_back(std::make_unique<TNativeDocFormat>(kTextNativeProjectFormat, Dialog::kSave));
  formats.push_back(std::make_unique<TLayeredDocFormat>());
  return formats;
}
