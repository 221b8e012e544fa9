/*
 * Writes an image document as a TIFF: the directory first, then the pixels, either as one plain
 * strip or as many strips packed with LZW. The Describe functions fill the directory, and
 * StripWriter interleaves the channels into file rows, packs them and notes the length of each
 * strip. Those lengths are known only after packing, so WriteTIFFImage leaves room for the
 * directory, writes the strips and then returns to fill the room. This needs a directory of the
 * same size both times.
 */
#include <algorithm>
#include <cmath>
#include <map>

#include "codes/formats/tiff.h"
#include "document/image/dot_range.h"
#include "document/image/image_document.h"
#include "formats/raster/rows/transparency_rows.h"
#include "formats/tiff/directory_writer.h"
#include "formats/tiff/photo_tags.h"
#include "formats/tiff/rows/lzw.h"
#include "formats/tiff/tags.h"
#include "formats/tiff/tiff_codec.h"
#include "foundation/streams/byte_writer.h"
#include "pixels/coding/pieces.h"
#include "pixels/flat_buffer.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/rows/file_rows.h"

namespace tif {
namespace {

// Unpacked bytes aimed at for a strip; a strip has at least one row, however long. kBytesInPiece
// must not be smaller, or a piece could come to 0 rows in StripWriter.
constexpr int64_t kBytesInPackedStrip = 8192;

Photometric PhotometricOf(ImageMode mode) {
  switch (mode) {
    case ImageMode::kBitmap: return Photometric::kWhiteIsZero;
    case ImageMode::kIndexed:
    case ImageMode::kDuotone: return Photometric::kPalette;
    case ImageMode::kRGB: return Photometric::kRGB;
    case ImageMode::kCMYK: return Photometric::kInks;
    case ImageMode::kLab: return Photometric::kLab;
    default: return Photometric::kBlackIsZero;
  }
}

void DescribeColors(const TImageDocument& document, DirectoryWriter& directory) {
  directory.SetShort(Tag::kPhotometric, PhotometricOf(document.Mode()));
  if (PhotometricOf(document.Mode()) == Photometric::kPalette) {
    const IndexedColorTable& table = document.Properties().colorTable;
    std::vector<uint32_t> words;
    for (const MapTable& color : {table.red, table.green, table.blue}) {
      // Spreads a byte over the whole range of a word: 255 becomes 65535 and 128 becomes 32896.
      // ReadColorMap gets the byte back by shifting right by 8.
      for (const uint8_t value : color) words.push_back(value * 257);
    }
    directory.Set(Tag::kColorMap, Type::kShort, words);
  }
  if (document.Mode() == ImageMode::kCMYK) {
    const DotRange range = DotRangeOf(document);
    // Complemented because LoadRows inverts the inks too: a white of 255 is written as 0.
    directory.SetBytes(Tag::kDotRange, Type::kByte, {uint8_t(~range.white), uint8_t(~range.black)});
  }
  // One entry for each sample after the colors, where a mode without color channels still counts
  // one. Transparency goes first, as SamplesOf puts it right behind the colors: RGB with
  // transparency and one more channel gets kAlpha, then 0.
  std::vector<uint32_t> extra(document.CountChannels() - std::max(document.CountColorChannels(), 1));
  if (IsSavedWithTransparency(document)) extra.insert(extra.begin(), uint32_t(ExtraSample::kAlpha));
  if (!extra.empty()) directory.Set(Tag::kExtraSamples, Type::kShort, extra);
}

void DescribeResolution(const PrintSettings& print, DirectoryWriter& directory) {
  constexpr uint32_t kDenominator = 10000;
  const bool isMetric = print.resolutionUnit == DensityUnit::kPerCentimeter;
  // 300 per inch is about 118.1102 per centimeter, written as 1181102 / 10000.
  const double density = FixedToReal(print.resolution) / (isMetric ? kCentimetersInInch : 1);
  for (const Tag tag : {Tag::kXResolution, Tag::kYResolution})
    directory.Set(tag, Type::kRational,
                  {static_cast<uint32_t>(std::lround(density * kDenominator)), kDenominator});
  directory.SetShort(Tag::kResolutionUnit, isMetric ? ResolutionUnit::kCentimeter : ResolutionUnit::kInch);
}

void DescribePhoto(const TImageDocument& document, const PhotoDetails& details, DirectoryWriter& directory) {
  const std::string description = document.Properties().caption.value_or(TImageCaption()).text;
  const auto set = [&](Tag tag, Type type, const auto& bytes) {
    if (!bytes.empty()) directory.SetBytes(tag, type, {bytes.begin(), bytes.end()});
  };
  // Other programs take it for UTF-8.
  set(Tag::kImageDescription, Type::kAscii, description.empty() ? description : description + '\0');
  set(Tag::kXmp, Type::kByte, details.xmp);
  set(Tag::kColorProfile, Type::kUndefined, details.colorProfile);
  // Called longs by custom, but bytes in either order.
  std::vector<uint8_t> datasets = details.iptc;
  // Longs take four bytes each, so 5 bytes are filled up with zeros to 8.
  datasets.resize((datasets.size() + 3) / 4 * 4);
  set(Tag::kCaptionRecord, Type::kLong, datasets);
  AddTagsOfExif(details.exif, directory);
}

// Gives the channels in the order of the file: colors, transparency if it is saved, then the rest.
// The list of extra samples in DescribeColors must keep to the same order.
std::vector<PixelBufferRef> SamplesOf(const TImageDocument& document) {
  const bool isTransparent = IsSavedWithTransparency(document);
  const ChannelSet channels = isTransparent ? document.GetMergedChannels() : document.GetFlattenedChannels();
  std::vector<PixelBufferRef> samples;
  for (int slot = 0; slot < document.CountChannels(); ++slot) samples.push_back(channels[slot]);
  if (isTransparent)
    samples.insert(samples.begin() + document.CountColorChannels(), channels[kTransparencySlot]);
  return samples;
}

// Makes the pixels of the file, a piece of whole strips or of the only strip at a time.
class StripWriter {
public:
  // An RGB picture of 1000 by 1000 pixels at 8 bits has rows of 3000 bytes, so with LZW a strip
  // gets 2 rows and there are 500 strips. A piece is then a multiple of 2 rows, so that no strip
  // is split between pieces.
  StripWriter(const TIFFOptions& options, const TImageDocument& document)
      : options_(options),
        mode_(document.Mode()),
        channels_(SamplesOf(document)),
        isTransparent_(IsSavedWithTransparency(document)),
        size_(document.GetBounds().Size()),
        samples_(static_cast<int>(channels_.size())),
        depth_(document.Depth()),
        rowBytes_((int64_t{samples_} * depth_ * size_.h + 7) / 8),
        stripRows_(options.lzw ? RowsIn(kBytesInPackedStrip) : size_.v),
        pieceRows_(options.lzw ? RowsIn(kBytesInPiece) / stripRows_ * stripRows_ : RowsIn(kBytesInPiece)),
        byteCounts_((size_.v - 1) / stripRows_ + 1) {
    // The length of a plain strip is known now, so one that is too long fails before anything is
    // written. Packed lengths stay 0 until Pack sets them.
    if (!options.lzw) byteCounts_[0] = Within32Bits(size_.v * rowBytes_);
  }

  // Its size does not depend on whether the strips are written yet.
  void Describe(int64_t firstOffset, DirectoryWriter& directory) const {
    directory.SetShort(Tag::kImageWidth, size_.h);
    directory.SetShort(Tag::kImageLength, size_.v);
    directory.Set(Tag::kBitsPerSample, Type::kShort, std::vector<uint32_t>(samples_, depth_));
    directory.SetShort(Tag::kSamplesPerPixel, samples_);
    if (samples_ > 1) directory.SetShort(Tag::kPlanarConfiguration, Planar::kInterleaved);
    directory.SetShort(Tag::kCompression, options_.lzw ? Compression::kLZW : Compression::kNone);
    if (options_.lzw)
      directory.SetShort(Tag::kPredictor, IsPredicted() ? Predictor::kFromLeft : Predictor::kNone);

    // Each strip starts at the even length after the one before: from 1000, lengths of 5 and 4
    // give 1000, 1006 and 1010. The last number is the end of the pixels; it is checked against 32
    // bits like the others, then dropped.
    std::vector<uint32_t> offsets = {Within32Bits(firstOffset)};
    for (const int64_t count : byteCounts_)
      offsets.push_back(Within32Bits(offsets.back() + count + count % 2));
    offsets.pop_back();
    directory.SetShort(Tag::kRowsPerStrip, stripRows_);
    directory.Set(Tag::kStripOffsets, Type::kLong, offsets);
    directory.Set(Tag::kStripByteCounts, Type::kLong, byteCounts_);
  }

  void Write(TByteWriter& writer) {
    // Pieces can be made side by side, because each one sets only the byte counts of its own
    // strips. The division is exact, as a piece holds whole strips.
    const auto make = [&](int index) {
      const int top = index * pieceRows_;
      const LongRect band{top, 0, std::min(top + pieceRows_, size_.v), size_.h};
      return options_.lzw ? Pack(LoadRows(band), top / stripRows_) : LoadRows(band);
    };
    MakePiecesInParallel((size_.v - 1) / pieceRows_ + 1, Progress::kShown, make,
                         [&](int, std::span<const uint8_t> bytes) { writer.WriteBytes(bytes); });
    if (!options_.lzw) writer.WriteZeros(byteCounts_[0] % 2);
  }

private:
  static uint32_t Within32Bits(int64_t number) {
    if (number > UINT32_MAX) RaiseFailure(kErrTiffTooLarge);
    return static_cast<uint32_t>(number);
  }
  // With rows of 3000 bytes, 8192 bytes hold 2 rows; with rows of 10000 they still give 1. The
  // picture must have at least one row.
  int RowsIn(int64_t bytes) const {
    return static_cast<int>(std::clamp<int64_t>(bytes / rowBytes_, 1, size_.v));
  }
  // Neighboring palette indices need not mean similar colors, so differences would not help there.
  // Describe and LoadRows both ask this, so that the tag agrees with the pixels.
  bool IsPredicted() const { return options_.lzw && depth_ == 8 && mode_ != ImageMode::kIndexed; }

  std::vector<uint8_t> LoadRows(const LongRect& band) const {
    std::vector<uint8_t> bytes(band.Height() * rowBytes_);
    if (depth_ == 1) {
      LoadPlaneFromPixelBuffer(*channels_[0], band, BitPlane{bytes.data(), rowBytes_});
      return bytes;
    }
    // The step from pixel to pixel in bytes: three samples of 16 bits take 6, and the second
    // sample starts at byte 2.
    const Plane pixels{bytes.data(), rowBytes_, samples_ * depth_ / 8};
    const bool isBigEndian = options_.order == ByteOrder::kBigEndian;
    for (int slot = 0; slot < samples_; ++slot) {
      const Plane samples = pixels.Shifted(slot * depth_ / 8);
      LoadPlaneFromPixelBuffer(*channels_[slot], band, samples, {},
                               isBigEndian ? SampleOrder::kHighByteFirst : SampleOrder::kLowByteFirst);
      // Transparency and extra channels are written as they are; only colors are converted below.
      if (slot >= ColorChannelCountForMode(mode_)) continue;
      if (mode_ == ImageMode::kCMYK) rows::InvertRows(samples, band.Size());
      if (mode_ == ImageMode::kLab && slot > 0) rows::OffsetRowsBy128(samples, band.Size());
    }
    if (isTransparent_) WhitenHiddenPixels(pixels, ColorChannelCountForMode(mode_), band.Size());
    // Must come last, since it replaces the values that the steps above work on.
    if (IsPredicted()) rows::DifferenceRows(pixels, band.Size(), samples_);
    return bytes;
  }

  // Each strip is filled up to an even length.
  std::vector<uint8_t> Pack(std::span<const uint8_t> rows, int strip) {
    const size_t stripBytes = stripRows_ * rowBytes_;
    std::vector<uint8_t> codes(MostLZWBytes(stripBytes)), packed;
    packed.reserve(rows.size());
    for (size_t at = 0; at < rows.size(); at += stripBytes) {
      const size_t count = EncodeLZW(rows.subspan(at, std::min(stripBytes, rows.size() - at)), codes.data());
      // The count leaves out the filling byte: a strip of 5 bytes is noted as 5 but takes 6.
      // Describe adds the same byte when it works out the offsets.
      byteCounts_[strip++] = static_cast<uint32_t>(count);
      codes[count] = 0;
      packed.insert(packed.end(), codes.data(), codes.data() + count + count % 2);
    }
    return packed;
  }

  // The constructor initializes in this order: rowBytes_ needs the three fields before it, RowsIn
  // needs rowBytes_ and size_, and pieceRows_ and byteCounts_ need stripRows_.
  TIFFOptions options_;
  ImageMode mode_;
  std::vector<PixelBufferRef> channels_;
  bool isTransparent_;
  LongPoint size_;
  int samples_;
  int depth_;
  int64_t rowBytes_;
  int stripRows_;
  int pieceRows_;
  std::vector<uint32_t> byteCounts_;
};

}  // namespace
}  // namespace tif

bool IsSavedWithTransparency(const TImageDocument& document) {
  return !document.IsFlat() && IsRasterMode(document.Mode()) && IsOnePicture(*document.ImageData()) &&
         document.GetMergedChannels()[kTransparencySlot];
}

void WriteTIFFImage(const TIFFOptions& options, const TImageDocument& document, TByteWriter& writer,
                    const ImageResourceBlocks& blocks, const PhotoDetails& details) {
  using namespace tif;
  DirectoryWriter directory(options.order);
  directory.Set(Tag::kNewSubfileType, Type::kLong, {0});
  DescribeColors(document, directory);
  DescribeResolution(document.Properties().printSettings, directory);
  DescribePhoto(document, details, directory);
  if (!blocks.empty()) directory.SetBytes(Tag::kImageResources, Type::kByte, JoinImageResources(blocks));

  // The directory comes first in the file, but knows the strips only when they are written.
  StripWriter strips(options, document);
  // The offset and packed lengths are provisional here; this call only brings the directory to its
  // final size.
  strips.Describe(0, directory);
  const int64_t base = writer.GetPosition(), firstOffset = std::ssize(directory.ToBytes());
  writer.WriteZeros(firstOffset);
  strips.Write(writer);
  const int64_t end = writer.GetPosition();
  // Now the lengths are real. Packed strips that reach beyond 32 bits fail here, after they were
  // written.
  strips.Describe(firstOffset, directory);
  // Offsets count from the position where the writer stood at the start, which need not be 0.
  writer.Seek(base);
  writer.WriteBytes(directory.ToBytes());
  writer.Seek(end);
}
