/*
 * Turns a TIFF stream into an image document. The directory becomes a StoredImage first, which
 * tells how the pixels lie in the file; ReadChannels decodes them and undoes inversion, split bit
 * planes and orientation, and GiveChannels hands them to the document. Resolution, photo details
 * and caption follow once the pixels are in. Several optional tags are read under Protect, so that
 * a damaged one doesn't cost the picture, while an empty color map or too short a file ends the
 * reading.
 */
#include <algorithm>
#include <cmath>

#include "codes/formats/raster.h"
#include "codes/formats/tiff.h"
#include "commands/convert/convert_channels.h"
#include "document/file_contents/document_resources.h"
#include "document/image/image_document.h"
#include "formats/details/details.h"
#include "formats/details/orientation_mark.h"
#include "formats/tiff/directory.h"
#include "formats/tiff/photo_tags.h"
#include "formats/tiff/stored_image.h"
#include "formats/tiff/tiff_codec.h"
#include "foundation/progress/progress.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/text/text.h"
#include "pixels/flat_buffer.h"
#include "pixels/rows/file_rows.h"
#include "pixels/tile_iterator.h"
#include "pixels/transform/flip.h"

namespace tif {
namespace {

constexpr int64_t kLongestDescription = INT16_MAX;  // as in the dialog that changes it
// The most unpacked bytes that one byte of the file is taken to stand for. ReadChannels refuses
// sizes beyond it.
constexpr int64_t kBestPackingRatio = 3000;

IndexedColorTable ReadColorMap(const Directory& directory) {
  const std::vector<uint32_t> values = directory.Integers(Tag::kColorMap);
  // The map holds all reds, then all greens, then all blues: 768 values make 256 colors. Entries
  // beyond the table are skipped, and a shorter map leaves the rest of the table as it started.
  const size_t count = values.size() / 3;
  if (count == 0) RaiseFailure(kErrTiffTagMissing);
  // Some programs write bytes where words belong.
  const int shift = std::ranges::max(values) > UINT8_MAX ? 8 : 0;
  IndexedColorTable table;
  for (size_t first = 0; MapTable * color : {&table.red, &table.green, &table.blue}) {
    for (size_t i = 0; i < std::min(count, color->size()); ++i)
      (*color)[i] = static_cast<uint8_t>(values[first + i] >> shift);
    // Steps by the length of a run in the file, which may differ from the size of the table.
    first += count;
  }
  return table;
}

void ReadResolution(const Directory& directory, TImageDocument& document) {
  const auto unit = static_cast<ResolutionUnit>(
      directory.Integer(Tag::kResolutionUnit, {0, INT16_MAX}).value_or(uint32_t(ResolutionUnit::kInch)));
  const bool isMetric = unit == ResolutionUnit::kCentimeter;
  const double perInch = directory.Real(Tag::kXResolution) * (isMetric ? kCentimetersInInch : 1);
  const Fixed resolution = RealToLong(std::round(perInch * kFixedOne));
  // Another unit or an unaccepted density leaves the document's resolution alone. 118.11 per
  // centimeter gets here as about 300 per inch.
  if ((!isMetric && unit != ResolutionUnit::kInch) || !IsResolutionAccepted(resolution)) return;
  document.SetResolution(resolution);
  if (isMetric) document.Properties().printSettings.resolutionUnit = DensityUnit::kPerCentimeter;
}

PhotoDetails ReadDetails(const Directory& directory) {
  PhotoDetails details{.exif = ExifFromTags(directory)};
  const auto read = [&](Tag tag, auto& to) {
    // Each tag has a Protect of its own, so that one that can't be read leaves the other fields
    // intact.
    std::ignore = Protect([&] {
      const std::vector<uint8_t> bytes = directory.Bytes(tag);
      to.assign(bytes.begin(), bytes.end());
    });
  };
  read(Tag::kXmp, details.xmp);
  read(Tag::kCaptionRecord, details.iptc);
  read(Tag::kColorProfile, details.colorProfile);
  return details;
}

void ReadDescription(const Directory& directory, std::optional<TImageCaption>& caption) {
  if (caption && !caption->text.empty()) return;
  std::ignore = Protect([&] {
    const std::vector<uint8_t> bytes = directory.Bytes(Tag::kImageDescription, kLongestDescription);
    const std::string text(bytes.begin(), std::ranges::find(bytes, 0));
    // The caption is created only for a text that isn't empty.
    if (!text.empty()) (caption ? *caption : caption.emplace()).text = MakeValidUtf8(text);
  });
}

// An index whose bits are stored as samples of their own, the lowest first.
bool HasBitPlanes(const StoredImage& image) {
  return image.layout.mode == ImageMode::kIndexed && image.coding.bits == 1 &&
         image.samples == image.colorSamples && image.samples > 1 && image.samples <= 8;
}

ChannelSet MergeBitPlanes(const ChannelSet& planes) {
  const ChannelSet merged = ChannelSet::Allocate(ChannelMaskOfFirst(1), planes.Bounds());
  for (const LongRect& band : BandsOf(*merged[0], CountRowsThatFit(planes.Bounds().Width()))) {
    TFlatPixelBuffer indices(band), bits(band);
    indices.Fill(0);
    // Goes from the highest plane down to plane 0 over the same buffer, so the order of this loop
    // decides which bit of the index a plane becomes.
    for (int plane = planes.CountPresent() - 1; plane >= 0; --plane) {
      bits.LoadFrom(*planes[plane]);
      rows::MergeBitPlane(bits.Pixels(), indices.Pixels(), band.Size());
    }
    indices.StoreInto(*merged[0]);
  }
  return merged;
}

// A picture with see-through parts becomes a layer, as a PNG does.
void GiveChannels(ChannelSet channels, const StoredImage& image, TImageDocument& document) {
  if (!image.transparency) {
    document.SetFormat(channels.Bounds().Size(),
                       {image.layout.mode, image.layout.depth, channels.CountPresent()}, kErrTiffBadValue);
    return document.ImageData()->SetChannels(channels);
  }
  Raster raster{.mode = image.layout.mode, .channels = channels};
  // Only the raster's set drops the other channels. The full set is still needed for the
  // transparency and for the extra samples below.
  raster.channels.KeepMasked(ChannelMaskOfFirst(raster.CountColors()));
  raster.SetTransparency(ChannelAtDepth(*channels[*image.transparency], 8));
  if (image.isMultiplied) raster.DivideByTransparency();
  raster.GiveTo(document);
  for (int sample = raster.CountColors(); sample < image.layout.channelCount; ++sample) {
    if (sample != *image.transparency)
      document.InsertChannel(document.CountChannels(), ChannelAtDepth(*channels[sample], raster.Depth()), {});
  }
}

ChannelSet ReadChannels(const StoredImage& image, TByteReader& reader, Flips flips) {
  // Comes before the allocation, so that a short file can't claim a huge amount of memory.
  // 3,000,000 unpacked bytes need a file of at least 1000 bytes.
  if (image.coding.RowBytes() * image.CountStrips().h * image.size.v * image.CountPlanes() /
          kBestPackingRatio >
      reader.GetLength())
    RaiseFailure(kErrEndOfFile);
  ChannelSet channels = ChannelSet::Allocate(ChannelMaskOfFirst(image.layout.channelCount),
                                             LongRect::OfSize(image.size), image.layout.depth);
  {
    // Leaves a fifth of the progress to TurnUpright when there is something to turn.
    const auto reading = BeginProgressPart(flips == Flips() ? 1 : 0.8);
    ReadStrips(image, reader, channels);
  }
  if (image.isInverted) channels[0]->InvertAll();
  // Merging before turning leaves one channel to turn instead of up to eight.
  if (HasBitPlanes(image)) channels = MergeBitPlanes(channels);
  if (flips != Flips()) TurnUpright(channels, flips);
  return channels;
}

}  // namespace
}  // namespace tif

TIFFContents ReadTIFFImage(TImageDocument& document, TByteReader& reader, int64_t mostPixels) {
  using namespace tif;
  const Directory directory(reader);
  const StoredImage image(directory);
  // Widened before the multiplication, as the product can exceed 32 bits.
  if (int64_t{image.size.v} * image.size.h > mostPixels) RaiseFailure(kErrPictureTooLarge);
  ImageProperties& properties = document.Properties();
  if (image.layout.mode == ImageMode::kIndexed) properties.colorTable = ReadColorMap(directory);
  const Flips flips = FlipsOfOrientationMark(directory.Integer(Tag::kOrientation).value_or(0));
  const ChannelSet channels = ReadChannels(image, reader, flips);
  GiveChannels(channels, image, document);
  ReadResolution(directory, document);
  TakeDetails(ReadDetails(directory), properties);
  // Comes after TakeDetails, since a caption that is there by now is kept.
  ReadDescription(directory, properties.caption);
  properties.geometryChanged = flips != Flips();

  TIFFContents contents{.options = {directory.Order(), image.coding.compression == tif::Compression::kLZW},
                        .hadTooManyChannels = image.samples > image.layout.channelCount};
  std::ignore = Protect([&] { contents.blocks = ReadImageResources(directory.Bytes(Tag::kImageResources)); });
  if (image.transparency) RemoveTransparencyEntries(contents.blocks);
  return contents;
}
