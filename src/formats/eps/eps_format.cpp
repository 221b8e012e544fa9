/*
 * Reads and writes EPS photos, and opens the TIFF preview of those whose PostScript holds no
 * pixels that can be read. ReadPostScript takes the header first, then the pixels or the black
 * plate, and last the options kept in the resource blocks. source_ remembers which part the
 * document came from, so that reading again goes the same way without asking. The second format
 * reads the preview directly and can't be written.
 */
#include "formats/eps/eps_format.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "codes/formats/eps.h"
#include "document/file_contents/document_thumbnail.h"
#include "document/image/image_document.h"
#include "formats/eps/eps_dialog.h"
#include "formats/eps/eps_sections.h"
#include "formats/eps/eps_writer.h"
#include "formats/eps/image_reader.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/paths.h"
#include "foundation/services.h"
#include "foundation/text/text.h"

namespace {

constexpr std::array<uint8_t, 4> kPostScriptStart = {'%', '!', 'P', 'S'};

// The PostScript may be just a part of the file, beside a preview, so lines are read from its
// section and not from the whole.
EPSLineReader LinesOf(TDiskFile& file) {
  const EPSSection section = FindEPSSections(file).postScript;
  return EPSLineReader(file, section.start, section.length);
}

[[noreturn]] void RefuseMode(const TDiskFile& file) {
  GetServices().showAlert({kAlertModeNotOpened, {ReduceToFileName(file.Path())}});
  RaiseFailure(kErrReported);
}

// By the longer side, of which the box tells more exactly.
void SetResolutionFromBox(TImageDocument& document, SizeInPoints box) {
  // A box without a size says nothing, and the document keeps the resolution it has.
  if (box.width <= 0 || box.height <= 0) return;
  const LongRect& bounds = document.GetBounds();
  // 400 pixels across 100 points are 4 to a point, which makes 288 to an inch.
  const double pixelsPerPoint =
      box.height > box.width ? bounds.Height() / box.height : bounds.Width() / box.width;
  document.SetResolution(RealToLong(std::round(72 * pixelsPerPoint * kFixedOne)));
}

void ReadBlackPlate(TImageDocument& document, const TDiskFile& mainFile, const std::string& name) {
  WithFailureMessage(kTextReadingPlate, MakeValidUtf8(name), [&] {
    // The plate is looked for beside the main file, which is impossible if that has no path.
    if (mainFile.Path().empty()) RaiseFailure(kErrFileNotFound);
    TDiskFile file(mainFile.Path().parent_path() / name);
    EPSLineReader lines = LinesOf(file);
    const EPSHeader header = ReadEPSHeader(lines);
    if (!header.image) RaiseFailure(kErrBadEpsImage);
    const EPSImageData image = SeekImageData(lines, header);
    // A plate is the picture of a single ink, so anything but greyscale is no plate.
    if (image.mode != ImageMode::kGreyscale) RaiseFailure(kErrBadEpsImage);
    ReadPixelData(lines, image, document);
    SetResolutionFromBox(document, header.points);
  });
}

}  // namespace

TEPSFormat::TEPSFormat() : TPhotoFormat(kTextEpsFormat) {}

std::unique_ptr<TFileFormat> TEPSFormat::CloneFormat() const {
  auto clone = std::make_unique<TEPSFormat>(*this);
  clone->SetOptions(Options());
  return clone;
}

bool TEPSFormat::ConfirmByContent(const TDiskFile& file) const {
  std::array<uint8_t, kPostScriptStart.size()> start;
  file.ReadData(0, start);
  return start == kPostScriptStart || HasBinaryEPSHeader(file);
}

// A copy may leave out layers and extra channels, but a plain save must hold the whole document.
// Sixteen bits and images without colour channels are refused for both.
bool TEPSFormat::CanWriteDocument(const TImageDocument& document, SaveKind kind) const {
  const bool holdsAll = document.IsFlat() && document.CountChannels() == document.CountColorChannels();
  return (kind == SaveKind::kCopy || holdsAll) && document.Depth() != 16 && document.CountColorChannels() > 0;
}

int TEPSFormat::CountChannelsToSave(const TImageDocument& document) const {
  return document.CountColorChannels();
}

void TEPSFormat::OptionsDialog(const TImageDocument& document) {
  EPSOptions options = Options();
  // Cancelling leaves by a failure here, before the options of this format or the last ones have
  // changed.
  const EPSOptions chosen = AskEPSOptions(options, document.Mode());
  // Takes over what this mode can have and keeps the rest, so a choice made for CMYK outlasts a
  // bitmap.
  options.TakeChoices(chosen, document.Mode());
  options_ = options;
  LastEPSOptions().TakeChoices(chosen, document.Mode());
}

ImageResourceBlocks TEPSFormat::Read(TImageDocument& document, TDiskFile& file) {
  if (source_ != Source::kPreview) {
    ImageResourceBlocks blocks;
    const auto failure = Protect([&] { blocks = ReadPostScript(document, file); });
    if (!failure) return blocks;
    // The preview is offered only if the PostScript was readable but had no pixels, and not if
    // this document was read from PostScript before: a small preview must not quietly take its
    // place.
    if (failure->code != kErrNoPixelsInEps || source_ == Source::kPostScript) throw *failure;
    if (!FindEPSSections(file).HasPreview()) throw *failure;
    if (GetServices().showAlert({kAlertOpenEpsPreview, {ReduceToFileName(file.Path())}}) != kFirstButton) {
      RaiseFailure(kErrSilent);
    }
  }
  // Set once the user has agreed, so the next reading skips the PostScript and the question.
  source_ = Source::kPreview;
  return ReadTiffPreview(document, file);
}

ImageResourceBlocks TEPSFormat::ReadPostScript(TImageDocument& document, TDiskFile& file) {
  EPSLineReader lines = LinesOf(file);
  EPSHeader header = ReadEPSHeader(lines);
  EPSOptions options = Options();
  if (header.HasPlates()) {
    // Opens if three plates have no name and the last one has: the photo is then in black alone.
    // Names for more inks would need them put together, which is refused.
    if (std::ranges::count(header.plates, "") != 3 || header.plates.back().empty()) RefuseMode(file);
    ReadBlackPlate(document, file, header.plates.back());
  } else {
    const EPSImageData image = SeekImageData(lines, header);
    const bool isInksOrLab = image.mode == ImageMode::kLab || image.mode == ImageMode::kCMYK;
    // Lab and CMYK pixels are taken only from files whose header says they come from the JPEG
    // compressor.
    if (isInksOrLab && !header.isFromJpegCompressor) RefuseMode(file);
    const std::vector<uint8_t> inJpegData = ReadPixelData(lines, image, document);
    // Resource blocks that can't be read don't cost the photo: the failure is dropped and the
    // blocks from the header stay.
    if (header.isFromJpegCompressor)
      std::ignore = Protect([&] { header.blocks = ReadImageResources(inJpegData); });
    SetResolutionFromBox(document, header.points);
    // Else a plain Save might turn exact pixels into JPEG, because another photo was saved so.
    options.encoding = image.encoding;
  }
  // Taken out of the blocks, since Write adds a new one made from the options of that time.
  if (const auto block = TakeImageResource(header.blocks, kEPSOptionsResource)) {
    options.ReadBlock(*block, document.Mode());
  }
  // Set at the very end, so a reading that fails leaves the options and the source as they were.
  options_ = options;
  source_ = Source::kPostScript;
  return std::move(header.blocks);
}

FilePreview TEPSFormat::ReadPreview(TDiskFile& file, LongPoint largestSize) const {
  EPSLineReader lines = LinesOf(file);
  const EPSHeader header = ReadEPSHeader(lines);
  platform::Image thumbnail = ReadThumbnailOfBlocks(header.blocks, largestSize);
  // The preview needs both a thumbnail in the blocks and an image in the header, which gives the
  // true size. No pixels are read for it.
  if (!header.image || thumbnail.IsEmpty()) RaiseFailure(kErrSilent);
  return {std::move(thumbnail), header.image->size};
}

void TEPSFormat::Write(TImageDocument& document, ImageResourceBlocks blocks, TDiskFile& file) {
  // Removes an older block of options, so that the file doesn't get two.
  TakeImageResource(blocks, kEPSOptionsResource);
  // The block keeps the full options, also those this mode can't use, while the file itself is
  // written with the ones fitted to the mode.
  blocks.push_back({.id = kEPSOptionsResource, .data = Options().ToBlock()});
  WriteEPSFile(document, Options().ForMode(document.Mode()), blocks, file);
  // What was written has its pixels in the PostScript, so a document that came from the preview is
  // read from there next time.
  source_ = Source::kPostScript;
}

TEPSPreviewFormat::TEPSPreviewFormat() : TPhotoFormat(kTextEpsPreviewFormat, kTextEpsFormat) {}

std::unique_ptr<TFileFormat> TEPSPreviewFormat::CloneFormat() const {
  return std::make_unique<TEPSPreviewFormat>(*this);
}

// Whoever chooses this format has asked for the preview, so neither the PostScript nor the user is
// consulted.
ImageResourceBlocks TEPSPreviewFormat::Read(TImageDocument& document, TDiskFile& file) {
  return ReadTiffPreview(document, file);
}

// Callers must not offer this format for saving; getting here counts as an error of the program.
void TEPSPreviewFormat::Write(TImageDocument&, ImageResourceBlocks, TDiskFile&) {
  FailProgramError();
}
