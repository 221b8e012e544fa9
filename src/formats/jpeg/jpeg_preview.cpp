/*
 * Makes small pictures in two directions: a preview decoded from a JPEG file, and a JPEG thumbnail
 * encoded from the channels of a photo. Both fit the size with the same two helpers, which keep
 * the proportions. The preview is turned upright before it is resampled, so all sizes after
 * decoding are upright ones, while the thumbnail loses its leading segments once it is encoded.
 */
#include "formats/jpeg/jpeg_preview.h"

#include <algorithm>
#include <cmath>

#include "commands/convert/convert_channels.h"
#include "core/failure.h"
#include "document/formats/jpeg_streams.h"
#include "formats/details/details.h"
#include "formats/jpeg/photo_segments.h"
#include "foundation/progress/progress.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "graphics/drawing/resample.h"
#include "pixels/transform/resample.h"

namespace {

constexpr int kQuickReduction = 8;
constexpr LongPoint kLargestExifThumbnail = {160, 160};

// Never enlarges.
double ScaleToFit(LongPoint size, LongPoint largest) {
  // The tighter side decides: 3000 rows by 4000 columns in 160 by 160 gives min(1, 0.053, 0.04) =
  // 0.04, thus 120 by 160.
  return std::min({1.0, static_cast<double>(largest.v) / size.v, static_cast<double>(largest.h) / size.h});
}

LongPoint Scaled(LongPoint size, double scale) {
  const auto side = [&](int32_t length) {
    // A very long photo must not lose its short side: 20 pixels at a scale of 0.016 round to 0 and
    // become 1.
    return std::max(1, static_cast<int32_t>(std::lround(length * scale)));
  };
  return {side(size.v), side(size.h)};
}

platform::Image DecodeUpright(jpeg::Decoder& decoder, Flips flips) {
  const LongPoint storedSize{decoder.Rows(), decoder.Columns()};
  const int components = decoder.GetHeader().info.components;
  const TJPEGBand stored(storedSize, components);
  const auto tile = stored.As<jpeg::Tile>();
  decoder.ReadBand({&tile, 1}, storedSize.v);

  const LongPoint size = flips.SizeAfter(storedSize);
  // With one component the remainder is 0 for each colour, so grey fills red, green and blue; with
  // three it picks planes 0, 1 and 2.
  const auto plane = [&](int color) { return flips.View(stored.PlaneOf(color % components), storedSize); };
  const ConstPlane red = plane(0), green = plane(1), blue = plane(2);
  platform::Image image(size);
  for (LongPoint at; at.v < size.v; ++at.v) {
    for (at.h = 0; at.h < size.h; ++at.h) {
      image.Row(at.v)[at.h] = platform::kBlackPixel | red[at] << 16 | green[at] << 8 | blue[at];
    }
  }
  return image;
}

// Exif allows its thumbnail no application segments or comments. They stand behind the start marker.
void RemoveSegments(std::vector<uint8_t>& file) {
  constexpr int kMarkerSize = 2;
  // The byte at 3 is the second one of the marker after the start marker. Application segments and
  // comments have codes from kApp0 up, tables and frame headers lower ones, so the loop ends at
  // the first of those.
  while (file[kMarkerSize + 1] >= jpeg::kApp0) {
    const int length = TByteReader(std::span(file).subspan(2 * kMarkerSize)).ReadUnsignedShort();
    // The length counts its own two bytes but not the marker. A length of 16 erases bytes 2 to 19,
    // which is 18 bytes.
    file.erase(file.begin() + kMarkerSize, file.begin() + 2 * kMarkerSize + length);
  }
}

}  // namespace

FilePreview MakeJPEGPreview(std::span<const uint8_t> file, LongPoint largestSize) {
  const jpeg::Header header = jpeg::ReadHeader(file);
  if (header.info.colourKind == jpeg::ColourKind::kCmyk) RaiseFailure(kErrSilent);
  const Flips flips = FindOrientationMark(PhotoSegments::From(header.segments).details);
  const LongPoint imageSize = flips.SizeAfter({header.info.rows, header.info.columns});
  const double scale = ScaleToFit(imageSize, largestSize);

  // An eighth will do only if it is no smaller than the result. For 160 pixels, a side of 4000
  // gives 0.04 * 8 = 0.32 and is decoded to 500; a side of 1000 gives 1.28 and needs full size, as
  // an eighth would be 125.
  jpeg::Decoder decoder(file, scale * kQuickReduction <= 1 ? jpeg::Scale::kEighth : jpeg::Scale::kFull);
  const platform::Image image = DecodeUpright(decoder, flips);
  const LongRect wanted = LongRect::OfSize(Scaled(imageSize, scale));
  const Stretching stretching{image.Bounds(), image.Bounds(), wanted, Stretch::kHalftone};
  return {Resample(PixelMapReader(ToPixelMap(image)), stretching, wanted), imageSize};
}

std::vector<uint8_t> MakeExifThumbnail(const ChannelSet& colors) {
  const TNoProgressSection quiet;
  const LongRect bounds = colors.Bounds();
  const LongPoint size = Scaled(bounds.Size(), ScaleToFit(bounds.Size(), kLargestExifThumbnail));
  // Reducing comes before the conversion from inks, which then has at most 160 by 160 pixels to
  // work on.
  ChannelSet reduced = ChannelSet::Allocate(colors.PresenceMask(), LongRect::OfSize(size));
  for (const int slot : SlotsInMask(colors.PresenceMask())) {
    ResampleChannel(*colors[slot], *reduced[slot], bounds, reduced.Bounds(), Interpolation::kLinear);
  }
  // Exif knows no inks.
  if (reduced.CountPresent() == ColorChannelCountForMode(ImageMode::kCMYK))
    reduced = ConvertChannelSetMode(reduced, {.mode = ImageMode::kCMYK}, {}, Progress::kSilent);

  std::vector<uint8_t> file;
  TByteWriter writer(file);
  TJPEGOutputStream(
      writer, {.columns = size.h, .rows = size.v, .components = reduced.CountPresent(), .optimise = true})
      .WriteImage(reduced);
  RemoveSegments(file);
  return file;
}
