#include <algorithm>
#include <cmath>
#include <map>

#include "codes/formats/tiff.h"
#include "document/image/dot_range.h"
#include "document/image/image_document.h"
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

constexpr int kHeaderSize = 8;
constexpr int64_t kBytesInPackedStrip = 8192;

// The header, the only directory and its long values.
class DirectoryWriter {
public:
  explicit DirectoryWriter(ByteOrder order) : order_(order) {}

  void SetBytes(Tag tag, Type type, std::vector<uint8_t> bytes) { entries_[tag] = {type, std::move(bytes)}; }
  // Two of them make a rational.
  void Set(Tag tag, Type type, const std::vector<uint32_t>& values) {
    std::vector<uint8_t> bytes;
    TByteWriter writer(bytes, order_);
    for (const uint32_t value : values) {
      type == Type::kShort ? writer.WriteShort(static_cast<uint16_t>(value)) : writer.WriteLong(value);
    }
    SetBytes(tag, type, std::move(bytes));
  }
  void SetShort(Tag tag, auto value) { Set(tag, Type::kShort, {static_cast<uint32_t>(value)}); }

  std::vector<uint8_t> ToBytes() const {
    std::vector<uint8_t> bytes, longValues;
    TByteWriter writer(bytes, order_), valueWriter(longValues);
    writer.WriteShort(order_ == ByteOrder::kLittleEndian ? kLittleEndianMark : kBigEndianMark);
    writer.WriteShort(kVersion);
    writer.WriteLong(kHeaderSize);
    writer.WriteShort(static_cast<uint16_t>(entries_.size()));
    const int64_t valuesStart = writer.GetPosition() + kEntrySize * std::ssize(entries_) + 4;
    for (const auto& [tag, entry] : entries_) {
      writer.WriteShort(static_cast<uint16_t>(tag));
      writer.WriteShort(static_cast<uint16_t>(entry.type));
      writer.WriteLong(static_cast<uint32_t>(entry.bytes.size() / SizeOf(entry.type)));
      if (entry.bytes.size() <= kRoomInEntry) {
        writer.WriteBytes(entry.bytes);
        writer.WriteZeros(kRoomInEntry - std::ssize(entry.bytes));
        continue;
      }
      writer.WriteLong(static_cast<uint32_t>(valuesStart + valueWriter.GetPosition()));
      valueWriter.WriteBytes(entry.bytes);
      valueWriter.PadToMultipleOf(2);
    }
    writer.WriteLong(0);  // no further directory
    writer.WriteBytes(longValues);
    return bytes;
  }

private:
  struct Entry {
    Type type;
    std::vector<uint8_t> bytes;
  };

  ByteOrder order_;
  std::map<Tag, Entry> entries_;
};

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
      for (const uint8_t value : color) words.push_back(value * 257);
    }
    directory.Set(Tag::kColorMap, Type::kShort, words);
  }
  if (document.Mode() == ImageMode::kCMYK) {
    const DotRange range = DotRangeOf(document);
    directory.SetBytes(Tag::kDotRange, Type::kByte, {uint8_t(~range.white), uint8_t(~range.black)});
  }
  const int extra = document.CountChannels() - std::max(document.CountColorChannels(), 1);
  if (extra > 0) directory.Set(Tag::kExtraSamples, Type::kShort, std::vector<uint32_t>(extra, 0));
}

void DescribeResolution(const PrintSettings& print, DirectoryWriter& directory) {
  constexpr uint32_t kDenominator = 10000;
  const bool isMetric = print.resolutionUnit == DensityUnit::kPerCentimeter;
  const double density = FixedToReal(print.resolution) / (isMetric ? kCentimetersInInch : 1);
  for (const Tag tag : {Tag::kXResolution, Tag::kYResolution})
    directory.Set(tag, Type::kRational,
                  {static_cast<uint32_t>(std::lround(density * kDenominator)), kDenominator});
  directory.SetShort(Tag::kResolutionUnit, isMetric ? ResolutionUnit::kCentimeter : ResolutionUnit::kInch);
}

void DescribeCaption(const TImageCaption& caption, DirectoryWriter& directory) {
  // Other programs take it for UTF-8.
  if (!caption.text.empty()) {
    const std::string text = caption.text + '\0';
    directory.SetBytes(Tag::kImageDescription, Type::kAscii, std::vector<uint8_t>(text.begin(), text.end()));
  }
  // Called longs by custom, but bytes in either order.
  std::vector<uint8_t> record;
  TByteWriter writer(record);
  caption.Write(writer);
  writer.PadToMultipleOf(SizeOf(Type::kLong));
  directory.SetBytes(Tag::kCaptionRecord, Type::kLong, std::move(record));
}

// Makes the pixels of the file, a piece of whole strips or of the only strip at a time.
class StripWriter {
public:
  StripWriter(const TIFFOptions& options, const TImageDocument& document)
      : options_(options),
        mode_(document.Mode()),
        channels_(document.GetFlattenedChannels()),
        size_(document.GetBounds().Size()),
        samples_(document.CountChannels()),
        depth_(document.Depth()),
        rowBytes_((int64_t{samples_} * depth_ * size_.h + 7) / 8),
        stripRows_(options.lzw ? RowsIn(kBytesInPackedStrip) : size_.v),
        pieceRows_(options.lzw ? RowsIn(kBytesInPiece) / stripRows_ * stripRows_ : RowsIn(kBytesInPiece)),
        byteCounts_((size_.v - 1) / stripRows_ + 1) {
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

    std::vector<uint32_t> offsets = {Within32Bits(firstOffset)};
    for (const int64_t count : byteCounts_)
      offsets.push_back(Within32Bits(offsets.back() + count + count % 2));
    offsets.pop_back();
    directory.SetShort(Tag::kRowsPerStrip, stripRows_);
    directory.Set(Tag::kStripOffsets, Type::kLong, offsets);
    directory.Set(Tag::kStripByteCounts, Type::kLong, byteCounts_);
  }

  void Write(TByteWriter& writer) {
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
  int RowsIn(int64_t bytes) const {
    return static_cast<int>(std::clamp<int64_t>(bytes / rowBytes_, 1, size_.v));
  }
  bool IsPredicted() const { return options_.lzw && depth_ == 8 && mode_ != ImageMode::kIndexed; }

  std::vector<uint8_t> LoadRows(const LongRect& band) const {
    std::vector<uint8_t> bytes(band.Height() * rowBytes_);
    if (depth_ == 1) {
      LoadPlaneFromPixelBuffer(*channels_[0], band, BitPlane{bytes.data(), rowBytes_});
      return bytes;
    }
    const Plane pixels{bytes.data(), rowBytes_, samples_ * depth_ / 8};
    const bool isBigEndian = options_.order == ByteOrder::kBigEndian;
    for (int slot = 0; slot < samples_; ++slot) {
      const Plane samples = pixels.Shifted(slot * depth_ / 8);
      LoadPlaneFromPixelBuffer(*channels_[slot], band, samples, {},
                               isBigEndian ? SampleOrder::kHighByteFirst : SampleOrder::kLowByteFirst);
      if (slot >= ColorChannelCountForMode(mode_)) continue;
      if (mode_ == ImageMode::kCMYK) rows::InvertRows(samples, band.Size());
      if (mode_ == ImageMode::kLab && slot > 0) rows::OffsetRowsBy128(samples, band.Size());
    }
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
      byteCounts_[strip++] = static_cast<uint32_t>(count);
      codes[count] = 0;
      packed.insert(packed.end(), codes.data(), codes.data() + count + count % 2);
    }
    return packed;
  }

  TIFFOptions options_;
  ImageMode mode_;
  ChannelSet channels_;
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

void WriteTIFFImage(const TIFFOptions& options, const TImageDocument& document, TByteWriter& writer,
                    const ImageResourceBlocks& blocks) {
  using namespace tif;
  DirectoryWriter directory(options.order);
  directory.Set(Tag::kNewSubfileType, Type::kLong, {0});
  DescribeColors(document, directory);
  DescribeResolution(document.Properties().printSettings, directory);
  if (const auto& caption = document.Properties().caption) DescribeCaption(*caption, directory);
  if (!blocks.empty()) directory.SetBytes(Tag::kImageResources, Type::kByte, JoinImageResources(blocks));

  // The directory comes first in the file, but knows the strips only when they are written.
  StripWriter strips(options, document);
  strips.Describe(0, directory);
  const int64_t base = writer.GetPosition(), firstOffset = std::ssize(directory.ToBytes());
  writer.WriteZeros(firstOffset);
  strips.Write(writer);
  const int64_t end = writer.GetPosition();
  strips.Describe(firstOffset, directory);
  writer.Seek(base);
  writer.WriteBytes(directory.ToBytes());
  writer.Seek(end);
}
