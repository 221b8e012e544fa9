/*
 * Opens a drawing file as an image. The format knows a drawing by its first bytes, loads the whole
 * file into a string and hands it to the shared readTemplate hook. Unless that hook was replaced,
 * ReadBareShapes records the drawing, gives the document its size and adds one layer with the
 * painted shapes.
 */
#include "formats/artwork/artwork_format.h"

#include <algorithm>

#include "codes/formats/artwork.h"
#include "document/image/image_document.h"
#include "formats/artwork/rasterize.h"
#include "foundation/files/disk_file.h"
#include "framework/features/features.h"

void ReadBareShapes(TImageDocument& document, std::string_view drawing) {
  constexpr int kResolution = 150;
  const TRecordedArtwork artwork = RecordArtworkPages({&drawing, 1});
  // This must come before the layer, which takes its bounds and mode from the document. A page 144
  // points wide becomes 300 pixels wide.
  SetFormatForArtwork(document, artwork, kResolution);
  const auto layer = MakeCounted<TLayer>();
  // The bounds serve twice: the channels are as large as the document, and the page fills them
  // exactly. The artwork's runs are not used.
  layer->channels = RasterizeArtwork(artwork, document.GetBounds(), document.GetBounds(), document.Mode(),
                                     Progress::kShown);
  document.ImageData()->AddLayer(0, layer);
}

TModuleImportFormat::TModuleImportFormat() : TPhotoFormat(kTextTemplateFormat) {}

std::unique_ptr<TFileFormat> TModuleImportFormat::CloneFormat() const {
  return std::make_unique<TModuleImportFormat>(*this);
}

std::vector<ExtensionCode> TModuleImportFormat::GetExtensions() const {
  return {ExtensionCode("QN")};
}

bool TModuleImportFormat::ConfirmByContent(const TDiskFile& file) const {
  std::array<uint8_t, kDrawingMark.size()> start;
  file.ReadData(0, start);
  return std::ranges::equal(start, kDrawingMark);
}

ImageResourceBlocks TModuleImportFormat::Read(TImageDocument& document, TDiskFile& file) {
  GetFeatures().Shared<ArtworkHooks>().readTemplate(document, ReadDrawingFile(file));
  return {};
}

void TModuleImportFormat::Write(TImageDocument&, ImageResourceBlocks, TDiskFile&) {
  FailProgramError();
}

std::string ReadDrawingFile(const TDiskFile& file) {
  // Room for all the segments that a drawing may have.
  constexpr int64_t kLongestDrawing = 128 << 20;
  // Checked before the string is allocated, so an oversized file costs no memory.
  if (file.GetDataSize() > kLongestDrawing) RaiseFailure(kErrDamagedTemplate);
  std::string text(file.GetDataSize(), '\0');
  file.ReadData(0, {reinterpret_cast<uint8_t*>(text.data()), text.size()});
  return text;
}
