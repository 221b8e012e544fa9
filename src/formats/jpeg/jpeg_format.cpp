/*
 * Turns JPEG files into documents and back, and carries along the metadata that other programs put
 * there. Read decodes the picture, turns it upright by its orientation mark and leaves the
 * metadata in the document; Write flattens the image and writes it with that metadata, a new
 * thumbnail and the options used. TakeOptionsOfFile draws a format's own options from the file it
 * read; a format without its own falls back on the remembered ones.
 */
#include "formats/jpeg/jpeg_format.h"

#include <algorithm>
#include <array>
#include <memory>
#include <optional>

#include "codes/formats.h"
#include "codes/jpeg.h"
#include "document/file_contents/document_resources.h"
#include "document/formats/jpeg_streams.h"
#include "document/formats/resource_ids.h"
#include "document/image/image_document.h"
#include "formats/details/details.h"
#include "formats/details/exif_directory.h"
#include "formats/jpeg/jpeg_dialogs.h"
#include "formats/jpeg/jpeg_preview.h"
#include "formats/jpeg/jpeg_read_ahead.h"
#include "formats/jpeg/photo_segments.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/paths.h"
#include "foundation/services.h"
#include "foundation/streams/byte_writer.h"
#include "jpeg/image_resources.h"
#include "jpeg/quality.h"
#include "jpeg/trailer.h"

namespace {

// The start-of-image marker. What follows it is for the decoder to judge, which passes over stray bytes.
constexpr std::array<uint8_t, 2> kFileStart = {0xFF, 0xD8};

// Bytes() points into this object's buffer, so the object must live as long as whatever reads from
// it.
class WholeFile {
public:
  explicit WholeFile(const TDiskFile& file) : memory_(file.GetDataSize()) {
    ReadIntoMemory(file, memory_.Bytes());
  }

  std::span<const uint8_t> Bytes() const { return memory_.Bytes(); }

private:
  TTempBuffer memory_;
};

ChannelLayout LayoutOf(const jpeg::JPEGImageInfo& info, const TDiskFile& file) {
  // Printing inks are refused with an alert that names the file, and kErrReported says that it was
  // shown. Read gets here before it touches the document.
  if (info.colourKind == jpeg::ColourKind::kCmyk) {
    GetServices().showAlert({kAlertModeNotOpened, {ReduceToFileName(file.Path())}});
    RaiseFailure(kErrReported);
  }
  const bool isGrey = info.colourKind == jpeg::ColourKind::kGrey;
  return {.mode = isGrey ? ImageMode::kGreyscale : ImageMode::kRGB, .channelCount = info.components};
}

// File managers show the thumbnail in the Exif in place of the photo.
std::vector<jpeg::Segment> SegmentsToWrite(const TImageDocument& document, ImageResourceBlocks blocks,
                                           const ChannelSet& colors) {
  PhotoSegments foreign{.details = DetailsToSave(document),
                        .blocks = TakeBlocksOfOthers(blocks),
                        .others = document.Properties().foreign.jpegSegments};
  // The thumbnail is made from the channels about to be written, and only an Exif that is already
  // there gets one.
  if (auto exif = ExifDirectory::FirstOf(foreign.details.exif))
    exif->AddThumbnail(MakeExifThumbnail(colors), kLongestExifInJpeg);
  std::vector<jpeg::Segment> segments = foreign.ToSegments();
  std::ranges::move(jpeg::BuildImageResourceSegments(JoinImageResources(blocks)),
                    std::back_inserter(segments));
  return segments;
}

}  // namespace

TJPEGFileFormat::TJPEGFileFormat() : TPhotoFormat(kTextJpegFormat) {}

std::unique_ptr<TFileFormat> TJPEGFileFormat::CloneFormat() const {
  auto clone = std::make_unique<TJPEGFileFormat>(*this);
  // Pins the options that apply now; without its own, a clone would follow whatever is remembered
  // later.
  clone->SetOptions(Options());
  return clone;
}

std::vector<ExtensionCode> TJPEGFileFormat::GetExtensions() const {
  return {ExtensionCode("JPG"), ExtensionCode("JPE")};
}

bool TJPEGFileFormat::ConfirmByContent(const TDiskFile& file) const {
  std::array<uint8_t, kFileStart.size()> start;
  file.ReadData(0, start);
  return start == kFileStart;
}

bool TJPEGFileFormat::HoldsMoreThanPhoto(const TDiskFile& file) const {
  return jpeg::HasFurtherPicture(WholeFile(file).Bytes());
}

bool TJPEGFileFormat::CanWriteDocument(const TImageDocument& document, SaveKind kind) const {
  // Only a copy may drop layers and extra channels. Eight bits are required in either case.
  const bool holdsAll = document.IsFlat() && document.CountChannels() == document.CountColorChannels();
  if ((kind != SaveKind::kCopy && !holdsAll) || document.Depth() != 8) return false;
  const ImageMode mode = document.Mode();
  return mode == ImageMode::kGreyscale || mode == ImageMode::kRGB || mode == ImageMode::kCMYK;
}

int TJPEGFileFormat::CountChannelsToSave(const TImageDocument& document) const {
  return document.CountColorChannels();
}

void TJPEGFileFormat::OptionsDialog(const TImageDocument&) {
  // Has to be read before options_ is replaced. With a quality of 8 proposed, choosing 6 counts as
  // reduced. A cancelled dialog raises a failure before any field changes.
  const int proposed = std::max(Options().quality, kDefaultJPEGQuality);
  options_ = AskJPEGOptions(Options().WithoutProgression());
  isQualityReduced_ = options_->quality < proposed;
  RememberJPEGOptions(*options_);
}

ImageResourceBlocks TJPEGFileFormat::Read(TImageDocument& document, TDiskFile& file) {
  const std::unique_ptr<PreparedJPEG> prepared = JPEGReadAhead::Take(file);
  // Both stay empty if the work was done ahead. ownStream reads from contents, which is therefore
  // declared first and destroyed last.
  std::optional<WholeFile> contents;
  std::optional<TJPEGInputStream> ownStream;
  TJPEGInputStream& stream = prepared ? prepared->stream : ownStream.emplace(contents.emplace(file).Bytes());
  const ChannelLayout layout = LayoutOf(stream.GetHeader().info, file);

  PhotoSegments carried = PhotoSegments::From(stream.GetHeader().segments);
  const Flips flips = FindOrientationMark(carried.details);
  // A quarter turn swaps height and width, so the document gets the size after turning, and
  // ReadImage is given the same flips.
  document.SetFormat(flips.SizeAfter(stream.StoredSize()), layout, kErrJpegUnreadable);
  document.AllocateChannels();
  stream.ReadImage(document.GetChannels(), flips);
  ImageProperties& properties = document.Properties();
  properties.geometryChanged = flips != Flips();

  const jpeg::EmbeddedResources embedded = jpeg::FindEmbeddedResources(stream.GetHeader().segments);
  const bool hasResolution = IsResolutionAccepted(embedded.resolution);
  // An accepted resolution from the embedded data comes first, then that of the Exif, then the
  // default. This must precede TakeDetails, to which the details are moved.
  document.SetResolution(hasResolution ? embedded.resolution
                                       : FindExifResolution(carried.details).value_or(kDefaultResolution));
  TakeDetails(std::move(carried.details), properties);
  properties.foreign.jpegSegments = std::move(carried.others);

  ImageResourceBlocks blocks = ReadImageResources(embedded.imageResources);
  // Runs before the carried blocks are added, so options are sought only among the embedded
  // resources.
  TakeOptionsOfFile(stream.GetHeader(), blocks);
  std::ranges::move(carried.blocks, std::back_inserter(blocks));
  return blocks;
}

void TJPEGFileFormat::TakeOptionsOfFile(const jpeg::Header& header, ImageResourceBlocks& blocks) {
  JPEGOptions options = LastJPEGOptions();
  // Starts from the quality that the header shows, but not below the default; a stored choice can
  // only raise it.
  int leastQuality = std::max(jpeg::QualityMatching(header), kDefaultJPEGQuality);
  if (const auto block = TakeImageResource(blocks, resource_id::kJpegOptions)) {
    options.ReadBlock(*block);
    // Remembered before the raised quality and the file's coding mode are put in.
    RememberJPEGOptions(options);
    leastQuality = std::max(leastQuality, options.quality);
  }
  options.quality = leastQuality;
  // A progressive file is marked as such only until WithoutProgression, which leaves it optimised,
  // so a plain save writes baseline.
  options.progressive |= header.info.codingMode == jpeg::CodingMode::kProgressive;
  options_ = options.WithoutProgression();
}

FilePreview TJPEGFileFormat::ReadPreview(TDiskFile& file, LongPoint largestSize) const {
  return MakeJPEGPreview(WholeFile(file).Bytes(), largestSize);
}

void TJPEGFileFormat::Write(TImageDocument& document, ImageResourceBlocks blocks, TDiskFile& file) {
  ChannelSet colors = document.GetFlattenedChannels();
  // Leaves just the color channels, from which both the image and its thumbnail are made.
  colors.KeepMasked(ChannelMaskOfFirst(CountChannelsToSave(document)));

  const JPEGOptions options = Options();
  if (!options.keepFlag) RemoveStoredPaths(blocks);
  // Lets Read find the same options when the file is opened again.
  blocks.push_back({.id = resource_id::kJpegOptions, .data = options.ToBlock()});

  // The density is a whole number: 240.5 is written as 241.
  const auto density = static_cast<uint16_t>(RoundFixed(document.Resolution()));
  TByteWriter writer(file);
  TJPEGOutputStream stream(writer, {.quality = options.quality,
                                    .densityH = density,
                                    .densityV = density,
                                    .columns = document.GetBounds().Width(),
                                    .rows = document.GetBounds().Height(),
                                    .components = CountChannelsToSave(document),
                                    .plainInks = true,
                                    .codingMode = options.progressive ? jpeg::CodingMode::kProgressive
                                                                      : jpeg::CodingMode::kBaseline,
                                    .optimise = options.optimised,
                                    .scanScript = options.scanScript,
                                    .segments = SegmentsToWrite(document, std::move(blocks), colors)});
  stream.WriteImage(colors);
  writer.Flush();
}
