/*
 * Decodes a PNG stream into a Raster and answers two quick questions about such a stream. ReadPNG
 * checks the signature, then a Reader takes the header and allocates the raster before it walks
 * the chunks: palette, transparent colours and notes first, then the pixels, then whatever notes
 * follow. Pixel data goes from the IDAT chunks through one Inflater into bands of filtered rows,
 * which are unfiltered, widened to whole bytes where needed and stored channel by channel.
 * Transparency is collected apart and joined to the raster once the pixels are complete. Damage up
 * to the end of the pixels fails the whole reading, except in notes, which are dropped.
 */
#define ZLIB_CONST
#include <zlib.h>

#include <algorithm>
#include <bit>

#include "codes/foundation.h"
#include "core/failure.h"
#include "formats/details/details.h"
#include "formats/details/signatures.h"
#include "formats/png/chunks.h"
#include "formats/png/png_codec.h"
#include "formats/png/rows/png_rows.h"
#include "formats/png/texts.h"
#include "foundation/progress/progress.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/text/text.h"
#include "pixels/flat_buffer.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/rows/file_rows.h"
#include "pixels/tile_iterator.h"

namespace png {
namespace {

constexpr int64_t kLongestSmallChunk = 32767;
constexpr int64_t kPackedBytesAtOnce = 1 << 18;
// Deflate can't shrink data by more than this factor, which lets the Reader tell a file that is
// too short for its stated size.
constexpr int64_t kBestDeflateRatio = 1032;

void Require(bool isSound) {
  if (!isSound) RaiseFailure(kErrDamagedData);
}

struct Header {
  // Braced initializers run from left to right, so the fields must stay declared in the order of
  // the file: width before height, then bits and type.
  static Header Read(TByteReader reader) {
    Header header{.columns = reader.ReadUnsignedLong(),
                  .rows = reader.ReadUnsignedLong(),
                  .bits = reader.ReadByte(),
                  .type = ColorType{reader.ReadByte()}};
    Require(reader.ReadShort() == 0);  // the only packing and the only way to filter
    const uint8_t interlacing = reader.ReadByte();
    Require(interlacing <= 1 && header.IsKindValid());
    header.isInterlaced = interlacing == 1;
    return header;
  }

  // Sample sizes are powers of two; which of them are allowed depends on the type. Zero bits fail
  // the first test, and a type number without a meaning falls through to the last line and fails
  // there.
  bool IsKindValid() const {
    if (!std::has_single_bit(static_cast<unsigned>(bits))) return false;
    if (type == ColorType::kGrey) return bits <= 16;
    if (type == ColorType::kPalette) return bits <= 8;
    return (type == ColorType::kRGB || HasAlpha()) && (bits == 8 || bits == 16);
  }
  bool HasAlpha() const { return type == ColorType::kGreyAndAlpha || type == ColorType::kRGBAndAlpha; }
  ImageMode Mode() const {
    if (type == ColorType::kPalette) return ImageMode::kIndexed;
    if (type == ColorType::kRGB || type == ColorType::kRGBAndAlpha) return ImageMode::kRGB;
    return bits == 1 ? ImageMode::kBitmap : ImageMode::kGreyscale;
  }
  // Samples of 2 or 4 bits are kept as 8, while 1-bit grey stays a bitmap and 16 bits stay 16.
  int Depth() const { return Mode() == ImageMode::kBitmap ? 1 : std::max(bits, 8); }
  int PixelBits() const { return (ColorChannelCountForMode(Mode()) + HasAlpha()) * bits; }
  // At least 1, also for pixels smaller than a byte, since the filters work on whole bytes.
  int PixelBytes() const { return (PixelBits() + 7) / 8; }
  // Rows end on a whole byte: 10 pixels of 1 bit take (10 + 7) / 8 = 2 bytes.
  int64_t RowBytes(int64_t pixels) const { return (pixels * PixelBits() + 7) / 8; }

  int64_t columns;
  int64_t rows;
  int bits;
  ColorType type;
  bool isInterlaced = false;
};

// The pixels that one sweep over the picture brings.
struct Pass {
  // How many of them lie before the point, in either direction.
  LongPoint CountBefore(LongPoint end) const {
    // Rounds up. With first.h 4 and step.h 8, an end.h of 4 gives 7 / 8 = 0 and one of 5 gives 8 /
    // 8 = 1. As `first` is smaller than `step` in the passes below, an end at 0 gives 0 and not a
    // negative count.
    return {(end.v - first.v + step.v - 1) / step.v, (end.h - first.h + step.h - 1) / step.h};
  }

  LongPoint first;
  LongPoint step;
};
constexpr Pass kOnePass[] = {{{0, 0}, {1, 1}}};
// In the order in which the file stores them, each point as vertical, then horizontal. Together
// they bring every pixel of an 8 by 8 square once.
constexpr Pass kInterlacedPasses[] = {{{0, 0}, {8, 8}}, {{0, 4}, {8, 8}}, {{4, 0}, {8, 4}}, {{0, 2}, {4, 4}},
                                      {{2, 0}, {4, 2}}, {{0, 1}, {2, 2}}, {{1, 0}, {2, 1}}};

// Unpacks the chunks of pixels, starting with the present one.
class Inflater {
public:
  explicit Inflater(ChunkReader& chunks) : chunks_(chunks) {
    if (inflateInit(&stream_) != Z_OK) RaiseFailure(kErrOutOfMemory);
  }
  // zlib's inner state points back to the z_stream it was set up with, so the object must neither
  // be copied nor closed twice.
  Inflater(const Inflater&) = delete;
  Inflater& operator=(const Inflater&) = delete;
  ~Inflater() { inflateEnd(&stream_); }

  // Fills `bytes` completely or fails. A call may end in the middle of a chunk or of packed data;
  // the next one goes on from there.
  void Read(std::span<uint8_t> bytes) {
    stream_.next_out = bytes.data();
    stream_.avail_out = static_cast<uInt>(bytes.size());
    while (stream_.avail_out > 0) {
      const int result = inflate(&stream_, Z_NO_FLUSH);
      // No progress was possible, and as there is still room for output, the input is used up.
      // This is also how the first call gets its first input.
      if (result == Z_BUF_ERROR) {
        Fetch();
      } else {
        // The stream may end only together with the last byte asked for; an earlier end means that
        // pixels are lacking.
        Require(result == Z_OK || (result == Z_STREAM_END && stream_.avail_out == 0));
      }
    }
  }

private:
  // Passes over empty IDAT chunks. Any other kind of chunk before the data is complete counts as
  // damage, because the IDAT chunks must follow one another.
  void Fetch() {
    while (chunks_.Remaining() == 0) Require(chunks_.Next() == "IDAT"_code);
    packed_ = chunks_.Read(kPackedBytesAtOnce);
    stream_.next_in = packed_.data();
    stream_.avail_in = static_cast<uInt>(packed_.size());
  }

  ChunkReader& chunks_;
  // Owns the bytes that stream_.next_in points into, so it may be replaced only when inflate has
  // used them all.
  std::vector<uint8_t> packed_;
  z_stream stream_ = {};
};

// `samples` are those of the pass inside the band.
void StoreSamples(TPixelBuffer& channel, const LongRect& band, const Pass& pass, ConstPlane samples) {
  // A pass without gaps covers the whole band, so nothing stored earlier has to be kept.
  if (pass.step == LongPoint{1, 1}) return StorePlaneInPixelBuffer(channel, band, samples);

  const int sampleBytes = channel.Depth() == 16 ? 2 : 1;
  const TFlatPixelBuffer memory(band, 8 * sampleBytes);
  const Plane all = memory.Pixels();
  // The band is loaded first, because the pixels between those of this pass come from other passes
  // and must survive the storing below.
  LoadPlaneFromPixelBuffer(channel, band, all);
  const LongPoint before = pass.CountBefore(band.TopLeft());
  // The first row of the pass in the band, counted from the band's top. For first.v 4, step.v 8
  // and a band from row 10, one row lies before it, so this is 4 + 8 - 10 = 2, row 12 of the
  // picture. ReadPass skips bands without pixels of the pass, so the point lies inside.
  const LongPoint first{pass.first.v + before.v * pass.step.v - band.top, pass.first.h};
  const Plane places{&all[first], all.rowStep * pass.step.v, all.columnStep * pass.step.h};
  // Samples of 16 bits are copied in two rounds, one for each of their bytes.
  for (int byte = 0; byte < sampleBytes; ++byte)
    rows::CopyRows(samples.Shifted(byte), places.Shifted(byte),
                   pass.CountBefore(band.BottomRight()) - before);
  StorePlaneInPixelBuffer(channel, band, all);
}

// Reads one picture: construct it behind the signature, then call Read once. The raster is filled
// in place, so the steps in Read depend on their order.
class Reader {
public:
  Reader(TByteReader& reader, int64_t mostPixels) : chunks_(reader), header_(ReadHeader()) {
    raster_ = Raster::Allocate(header_.rows, header_.columns, header_.Mode(), header_.Depth(), mostPixels);
    // Refuses a file that can't hold its pixels even at the best ratio. A picture of 1000 by 1000
    // RGB pixels at 8 bits has 3,000,000 bytes, so at least 2906 must remain. Allocate has limited
    // the sides by now, which keeps the product small.
    if (header_.rows * header_.RowBytes(header_.columns) / kBestDeflateRatio > reader.Remaining())
      RaiseFailure(kErrEndOfFile);
  }

  Raster Read() {
    while (chunks_.Next() != "IDAT"_code) TakeChunk();
    Require(hasPalette_ || header_.type != ColorType::kPalette);
    // Must exist before ReadPixels, since StorePixels writes alpha samples or the result of the
    // key into it.
    if (header_.HasAlpha() || !key_.empty()) transparency_ = NewPixelBuffer(raster_.Bounds());
    ReadPixels();
    if (paletteAlphas_) {
      // Channel 0 still holds the palette indices here. SetTransparency may replace it with a
      // colour, so the clone has to be made before.
      transparency_ = raster_.channels[0]->Clone();
      transparency_->MapThroughTable(*paletteAlphas_);
    }
    raster_.SetTransparency(transparency_);

    // The picture is whole, whatever follows it.
    std::ignore = Protect([&] {
      while (chunks_.Next() != "IEND"_code) TakeNote();
    });
    // Comes last because the details that may hold the mark can also stand behind the pixels, and
    // because the transparency must already be among the channels to be turned with them.
    TurnUprightAsMarked();
    return raster_;
  }

private:
  Header ReadHeader() {
    Require(chunks_.Next() == "IHDR"_code);
    const std::vector<uint8_t> data = chunks_.Read(kLongestSmallChunk);
    return Header::Read(TByteReader(data));
  }

  void TakeChunk() {
    if (chunks_.Type() == "PLTE"_code) return TakePalette(chunks_.Read(kLongestSmallChunk));
    if (chunks_.Type() == "tRNS"_code) return TakeTransparentColors(chunks_.Read(kLongestSmallChunk));
    // A critical chunk that isn't known here may change what the pixels mean, so the file is
    // refused; others can be ignored.
    Require(!chunks_.IsCritical());
    // Protected one by one, so a damaged note costs only itself. Behind the pixels the first
    // failure ends the reading of notes.
    std::ignore = Protect([&] { TakeNote(); });
  }

  void TakePalette(std::span<const uint8_t> data) {
    IndexedColorTable& table = raster_.colorTable;
    // Three bytes for each entry, and no more entries than the table holds. A shorter palette is
    // fine: 6 bytes set entries 0 and 1 and leave the others as they were.
    Require(data.size() % 3 == 0 && data.size() / 3 <= table.red.size());
    for (size_t i = 0; i < data.size() / 3; ++i) {
      table.red[i] = data[3 * i];
      table.green[i] = data[3 * i + 1];
      table.blue[i] = data[3 * i + 2];
    }
    hasPalette_ = true;
  }

  void TakeTransparentColors(std::span<const uint8_t> data) {
    if (header_.type == ColorType::kPalette) {
      // A palette may come with fewer alphas than entries; those without one are opaque.
      paletteAlphas_.emplace().fill(255);
      std::copy_n(data.begin(), std::min(data.size(), paletteAlphas_->size()), paletteAlphas_->begin());
    } else if (!header_.HasAlpha() && std::ssize(data) == 2 * raster_.CountColors()) {
      key_.clear();
      // Brings the key to the values that ExpandSmallSamples gives the pixels: at 4 bits the
      // factor is 255 / 15 = 17, so grey 5 becomes 85.
      const int stretch = header_.bits < 8 ? 255 / ((1 << header_.bits) - 1) : 1;
      for (size_t i = 0; i < data.size(); ++i) {
        // The file gives two bytes for each colour, the high one first. Below 16 bits only the low
        // one, at the odd index, counts.
        if (header_.bits == 16 || i % 2 == 1) key_.push_back(static_cast<uint8_t>(data[i] * stretch));
      }
    }
  }

  // What the picture can do without.
  void TakeNote() {
    const FourCharCode type = chunks_.Type();
    if (type == "pHYs"_code) return TakeResolution();
    if (type == "eXIf"_code) raster_.details.exif = ReadWhole();
    if (type == "iCCP"_code) TakeColorProfile();
    if (type == "tEXt"_code || type == "zTXt"_code || type == "iTXt"_code) TakeText({type, ReadWhole()});
  }

  std::vector<uint8_t> ReadWhole() {
    constexpr int64_t kLongestNote = 1 << 26;
    // Asked before reading, so that a longer chunk is refused instead of being cut at the limit.
    Require(chunks_.Remaining() <= kLongestNote);
    return chunks_.Read(kLongestNote);
  }

  void TakeResolution() {
    const std::vector<uint8_t> data = ReadWhole();
    TByteReader reader(data);
    const uint32_t across = reader.ReadUnsignedLong();
    reader.Skip(4);
    // Only the horizontal number is used. Without the unit of metres the numbers give just a
    // shape, and the raster keeps its resolution.
    if (reader.ReadByte() == kPerMeter) raster_.resolution = FromPixelsPerMeter(across);
  }

  // Behind its name and the number of the only way to pack.
  void TakeColorProfile() {
    const std::vector<uint8_t> data = ReadWhole();
    const auto nameEnd = std::ranges::find(data, 0);
    // The zero, the packing number and at least one packed byte must be there. Without a zero,
    // nameEnd is the end and this fails as well.
    Require(data.end() - nameEnd > 2);
    raster_.details.colorProfile = Inflate({nameEnd + 2, data.end()});
  }

  // Sorts a text by its keyword into the description or the details. One with no place there is
  // kept as the chunk it was, still packed, so that the writer can put it back unchanged.
  void TakeText(PNGText chunk) {
    const std::optional<KeyedText> keyed = Unpack(chunk);
    if (!keyed) return;
    const std::vector<uint8_t>& text = keyed->text;
    if (keyed->keyword == kDescriptionKeyword) {
      raster_.description =
          keyed->isUtf8 ? MakeValidUtf8(std::string(text.begin(), text.end())) : FromWindows1252(text);
    } else if (keyed->keyword == kXmpPNGKeyword) {
      raster_.details.xmp.assign(text.begin(), text.end());
    } else if (keyed->keyword == kIPTCKeyword) {
      // An eXIf chunk wins in either order: this text steps back when Exif data is there, while
      // TakeNote overwrites what came from a text.
      raster_.details.iptc = FromRawProfile(text);
    } else if (std::ranges::count(kOldExifKeywords, keyed->keyword) > 0 && raster_.details.exif.empty()) {
      const std::vector<uint8_t> profile = FromRawProfile(text);
      // A profile shorter than the signature compares as unequal and fails, so the cut below stays
      // inside the data.
      Require(std::ranges::equal(std::span(profile).first(std::min(profile.size(), kExifSignature.size())),
                                 kExifSignature));
      raster_.details.exif.assign(profile.begin() + kExifSignature.size(), profile.end());
    } else {
      raster_.texts.push_back(std::move(chunk));
    }
  }

  void TurnUprightAsMarked() {
    const Flips flips = FindOrientationMark(raster_.details);
    if (flips == Flips()) return;
    const TNoProgressSection quiet;
    TurnUpright(raster_.channels, flips);
    // Needs the bounds after turning, when width and height may have changed places.
    MatchDetailsToSize(raster_.details, raster_.Bounds().Size());
  }

  void ReadPixels() {
    // One inflater for all passes, as their rows follow one another in a single packed stream.
    Inflater inflater(chunks_);
    const auto passes = header_.isInterlaced ? std::span<const Pass>(kInterlacedPasses) : kOnePass;
    for (int index = 0; const Pass& pass : passes) {
      const auto step = BeginProgressStep(index++, std::ssize(passes));
      ReadPass(pass, inflater);
    }
    while (chunks_.Remaining() > 0) chunks_.Read(kPackedBytesAtOnce);  // up to its checksum
  }

  void ReadPass(const Pass& pass, Inflater& inflater) {
    const int64_t rowBytes = header_.RowBytes(pass.CountBefore(raster_.Bounds().Size()).h);
    // The row above the first one of a pass counts as zeros. Later it carries the last row of a
    // band over to the next.
    std::vector<uint8_t> above(rowBytes);
    const auto bands = BandsOf(*raster_.channels[0], CountRowsThatFit(header_.RowBytes(header_.columns)));
    // Order matters: the stream can only be read forwards, and the filters need the finished row
    // above.
    ForEachPieceInOrder(bands, [&](const LongRect& band) {
      const LongPoint size = pass.CountBefore(band.BottomRight()) - pass.CountBefore(band.TopLeft());
      // A small picture may have no pixels in some passes, and those have no bytes in the stream,
      // not even for the filters.
      if (size.v == 0 || size.h == 0) return;
      const TTempBuffer memory(size.v * (rowBytes + 1));
      inflater.Read(memory.Bytes());
      // Starts behind the first filter byte, so that index -1 of each row is the filter of that
      // row.
      const Plane pixels{memory.Bytes().data() + 1, rowBytes + 1, header_.PixelBytes()};
      for (int row = 0; row < size.v; ++row) {
        Require(UndoFilter(Filter{pixels.Row(row)[-1]}, {pixels.Row(row), above.size()},
                           row > 0 ? pixels.Row(row - 1) : above.data(), header_.PixelBytes()));
      }
      std::copy_n(pixels.Row(size.v - 1), rowBytes, above.begin());
      StorePixels(band, pass, pixels, size);
    });
  }

  void StorePixels(const LongRect& band, const Pass& pass, ConstPlane pixels, LongPoint size) {
    // Declared out here because `pixels` points into it until the end of the method.
    std::optional<TFlatPixelBuffer> widened;
    if (header_.bits < 8) {
      using enum rows::SampleRange;
      const Plane bytes = widened.emplace(LongRect::OfSize(size)).Pixels();
      // Palette indices must keep their value, while grey is spread over the full range: a 4-bit 5
      // stays 5 as an index and becomes 85 as grey.
      rows::ExpandSmallSamples(pixels, {.bits = header_.bits},
                               header_.type == ColorType::kPalette ? kAsStored : kStretchedTo255, bytes,
                               size);
      pixels = bytes;
    }
    // The byte where a sample starts in its pixel: at 16 bits, sample 2 starts at byte 4. Pixels
    // below 8 bits have a single sample, so the offset is 0.
    const auto sample = [&](int index) { return pixels.Shifted(index * header_.bits / 8); };
    for (int slot = 0; slot < raster_.CountColors(); ++slot)
      StoreSamples(*raster_.channels[slot], band, pass, sample(slot));
    if (header_.HasAlpha()) StoreSamples(*transparency_, band, pass, sample(raster_.CountColors()));
    if (key_.empty()) return;
    const TFlatPixelBuffer keyed(LongRect::OfSize(size));
    TransparencyFromKey(pixels, key_, keyed.Pixels(), size);
    StoreSamples(*transparency_, band, pass, keyed.Pixels());
  }

  // Must stay declared before header_, whose initializer already reads from it.
  ChunkReader chunks_;
  Header header_;
  Raster raster_;
  // Null until Read finds that the picture has alpha samples, a key or palette alphas.
  PixelBufferRef transparency_;
  bool hasPalette_ = false;
  std::optional<MapTable> paletteAlphas_;
  std::vector<uint8_t> key_;  // the one colour that is see-through, as StorePixels sees it
};

bool ReadSignature(TByteReader& reader) {
  // The length is asked first, so a shorter file is no PNG instead of a failed read.
  return reader.Remaining() >= std::ssize(kSignature) &&
         std::ranges::equal(reader.ReadBytes(std::ssize(kSignature)), kSignature);
}

}  // namespace
}  // namespace png

// Puts the reader back where it was, unlike IsAnimatedPNG, which leaves it behind what it has
// read.
bool StartsAsPNG(TByteReader& reader) {
  const int64_t start = reader.GetPosition();
  const bool isPNG = png::ReadSignature(reader);
  reader.Seek(start);
  return isPNG;
}

bool IsAnimatedPNG(TByteReader& reader) {
  if (!png::ReadSignature(reader)) return false;
  for (png::ChunkReader chunks(reader); chunks.Next() != "IDAT"_code;) {
    if (chunks.Type() != "acTL"_code) continue;
    // The chunk starts with the number of frames; a single frame makes no animation. The search
    // ends at the pixels, before which this chunk has to stand.
    const std::vector<uint8_t> frames = chunks.Read(sizeof(uint32_t));
    return TByteReader(frames).ReadUnsignedLong() > 1;
  }
  return false;
}

Raster ReadPNG(TByteReader& reader, int64_t mostPixels) {
  if (!png::ReadSignature(reader)) RaiseFailure(kErrUnknownFormat);
  return png::Reader(reader, mostPixels).Read();
}
