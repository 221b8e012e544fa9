/*
 * Turns the opcodes of a PICT picture into one image. The header is read once for the frame and
 * the resolution, then the opcodes are performed from the first one on until the end opcode. The
 * first pixel opcode fixes the size and the kind of the image, and later ones add bands to it.
 * What would draw anything but pixels fails. At the end the channels and the colour table are
 * given to the document.
 */
#include <algorithm>

#include "codes/formats/pict.h"
#include "document/image/image_document.h"
#include "formats/pict/pict_codec.h"
#include "formats/pict/placement.h"
#include "formats/raster/raster.h"
#include "foundation/progress/abort.h"
#include "foundation/progress/progress.h"
#include "foundation/services.h"
#include "foundation/streams/byte_reader.h"
#include "pixels/coding/pieces.h"
#include "pixels/flat_buffer.h"
#include "pixels/rows/file_rows.h"
#include "pixels/rows/packbits_rows.h"

namespace pict {
namespace {

// Two bytes of size and eight of frame stand before it.
constexpr int kPlaceOfFirstOpcode = 10;
constexpr int kHeaderSize = 24;

// Some programs change to two bytes at another length of rows. Around there the first byte tells, since no
// such row packs into one byte or into 512.
int ReadPackedCount(TByteReader& reader, const PixelMap& map) {
  // In a row of 240 bytes a first byte of 0xF0 is a whole count, while 0 or 1 can only be the
  // upper half of a longer one.
  const uint8_t first = reader.ReadByte();
  const bool isInDoubt = map.rowBytes > 200 && map.rowBytes < 270;
  // Read as signed, so that a count above 32767 turns negative and is refused by ReadRow.
  return (isInDoubt ? first < 2 : map.HasLongCounts()) ? static_cast<int16_t>(first << 8 | reader.ReadByte())
                                                       : first;
}

// Fills one row of the map from the stream. A packed row is read in full before it is unpacked, so
// the stream then stands at the next row whatever the packed bytes hold.
void ReadRow(TByteReader& reader, const PixelMap& map, std::span<uint8_t> row) {
  if (!map.IsPacked()) return reader.ReadBytes(row);
  const int count = ReadPackedCount(reader, map);
  Require(count >= 0);
  const std::vector<uint8_t> packed = reader.ReadBytes(count);
  Require(
      (map.packType == PackType::kWords ? rows::UnpackWords : rows::UnpackBytes)(packed, row).has_value());
}

// `rows` are unpacked; `column` is that of the map which goes to the left edge of the area.
void StoreRows(Plane rows, const PixelMap& map, int column, const LongRect& area,
               const ChannelSet& channels) {
  if (map.pixelSize == 1) {
    return StorePlaneInPixelBuffer(*channels[0], area,
                                   ConstBitPlane{rows.data, rows.rowStep}.From({0, column}));
  }
  // Samples of 2, 4 or 8 bits are indices into the colour table, so they are widened without being
  // scaled.
  if (!map.IsDirect()) {
    const TFlatPixelBuffer indices(area);
    rows::ExpandSmallSamples(rows, {map.pixelSize, column}, rows::SampleRange::kAsStored, indices.Pixels(),
                             area.Size());
    return indices.StoreInto(*channels[0]);
  }
  // Each pixel is a word of two bytes, high byte first. The column therefore counts in steps of
  // two bytes, and the shifted plane gives the low bytes.
  if (map.pixelSize == 16) {
    const ConstPlane words = ConstPlane{rows.data, rows.rowStep, 2}.From({0, column});
    const TFlatPixelBuffer red(area), green(area), blue(area);
    rows::ExpandRGB555(words, words.Shifted(1), {red.Pixels(), green.Pixels(), blue.Pixels()}, area.Size());
    for (int slot = 0; const TFlatPixelBuffer* color : {&red, &green, &blue})
      color->StoreInto(*channels[slot++]);
    return;
  }
  for (int slot = 0; slot < map.components; ++slot)
    StorePlaneInPixelBuffer(*channels[slot], area, map.SamplesOf(slot, rows).From({0, column}));
}

// Reads one picture and is then used up: the frame, the image and the seed are collected over all
// opcodes.
class PICTReader {
public:
  PICTReader(TImageDocument& document, TByteReader& reader)
      : document_(document), reader_(reader), start_(reader.GetPosition()) {}

  int Read() {
    reader_.SetByteOrder(ByteOrder::kBigEndian);
    ReadHeader();
    // Goes back behind the frame, so that the version and the header are passed a second time as
    // plain opcodes. That is how hasWordOpcodes_ gets set: 00 is nothing, 11 is the version, and
    // the 02 behind it switches to words.
    reader_.Seek(start_ + kPlaceOfFirstOpcode);
    for (Opcode opcode; (opcode = ReadOpcode()) != Opcode::kEnd;) Perform(opcode);
    // A picture without any pixel opcode has no image to give.
    Require(placement_.has_value());
    // Comes after the opcodes, since each pixel map sets the resolution too and the header's own
    // has to win.
    if (ownResolution_) document_.SetResolution(*ownResolution_);
    GiveImage();
    return pixelSize_;
  }

private:
  void ReadHeader() {
    reader_.Skip(2);  // the size, which rarely fits there
    frame_ = ToLongRect(reader_.ReadShortRect());
    // Version 2 writes its opcode as the word 0x0011, so zeros may stand before it.
    uint8_t version = 0;
    while (version == 0) version = reader_.ReadByte();
    if (Opcode{version} == Opcode::kVersion) {
      version = reader_.ReadByte();
    } else if (GetServices().showAlert({kAlertOddPictVersion}) != kFirstButton) {
      RaiseFailure(kErrSilent);
    }
    if (version != 1) {
      // Passes the FF of 0x02FF, as only its 02 has been read.
      SkipToEvenPlace();
      if (Opcode{reader_.ReadUnsignedShort()} == Opcode::kHeader && reader_.ReadShort() == kExtendedHeader) {
        reader_.Skip(2);
        // Takes the horizontal resolution and passes over the vertical one. The rectangle that
        // follows replaces the frame, because the destinations of the pixels are counted in its
        // units.
        ownResolution_ = reader_.ReadLong();
        reader_.Skip(4);
        frame_ = ToLongRect(reader_.ReadShortRect());
      }
    }
    if (frame_.IsEmpty() || std::max(frame_.Width(), frame_.Height()) > kMaxImageSide)
      RaiseFailure(kErrPictBadFrame);
  }

  // Counts from the start of the picture, which need not be an even place in the stream.
  void SkipToEvenPlace() { reader_.Skip((reader_.GetPosition() - start_) % 2); }

  Opcode ReadOpcode() {
    CheckForAbort();
    if (!hasWordOpcodes_) return Opcode{reader_.ReadByte()};
    SkipToEvenPlace();
    return Opcode{reader_.ReadUnsignedShort()};
  }

  void Perform(Opcode opcode) {
    using enum Opcode;
    switch (opcode) {
      case kNothing:
      case kDefaultHighlight: return;
      // The size of a region includes its own two bytes: 10 leaves 8 to skip. A size below 2 skips
      // nothing.
      case kClip: return reader_.Skip(std::max(reader_.ReadUnsignedShort() - 2, 0));
      case kPenPattern: return reader_.Skip(8);
      case kVersion: hasWordOpcodes_ |= reader_.ReadByte() > 1; return;
      case kForeground:
      case kBackground:
      case kHighlight:
      case kOperationColor: return reader_.Skip(6);
      case kBitsRect:
      case kBitsRegion:
      case kPackedRect:
      case kPackedRegion:
      case kDirectRect:
      case kDirectRegion: return ReadPixels(opcode);
      case kShortComment: return reader_.Skip(2);
      // The kind goes first, and the size behind it does not include itself.
      case kLongComment: reader_.Skip(2); return reader_.Skip(reader_.ReadUnsignedShort());
      case kHeader: return reader_.Skip(kHeaderSize);
      default: RaiseFailure(kErrPictContent);
    }
  }

  void ReadPixels(Opcode opcode) {
    const PixelMap map = PixelMap::Read(reader_, opcode);
    const LongRect source = ToLongRect(reader_.ReadShortRect()),
                   destination = ToLongRect(reader_.ReadShortRect());
    const TransferMode mode{reader_.ReadUnsignedShort()};
    Require(mode == TransferMode::kCopy || mode == TransferMode::kDitherCopy ||
            (mode == TransferMode::kOr && map.pixelSize == 1));
    // Only a region that is a plain rectangle passes, that is, one of 10 bytes with its size and
    // its bounds. Any other would mask the pixels.
    if (opcode == Opcode::kBitsRegion || opcode == Opcode::kPackedRegion || opcode == Opcode::kDirectRegion) {
      Require(reader_.ReadUnsignedShort() == kSizeOfRectRegion);
      reader_.Skip(kSizeOfRectRegion - 2);
    }
    Require(map.bounds.ContainsRect(source));

    if (!placement_) StartImage(map, source, destination);
    // Later bands have to match the first in depth and in the number of components, since they go
    // into the same channels.
    Require(channels_.Depth() == (map.pixelSize == 1 ? 1 : 8) && channels_.CountPresent() == map.components);
    if (map.seed) {
      // The bands share one colour table, so another seed is refused. The first seed passes by
      // being compared with itself.
      Require(*map.seed == seed_.value_or(*map.seed));
      seed_ = map.seed;
      table_ = map.table;
    }
    document_.SetResolution(map.horizontalResolution);
    pixelSize_ = map.pixelSize;
    ReadRows(map, source.TopLeft() - map.bounds.TopLeft(), placement_->Place(source, destination));
  }

  void StartImage(const PixelMap& map, const LongRect& source, const LongRect& destination) {
    const LongRect bounds =
        LongRect::OfSize(placement_.emplace(frame_, map, source, destination).ImageSize());
    Require(!bounds.IsEmpty());
    if (map.horizontalResolution == 0) document_.SetResolution(placement_->Resolution());
    // What no band covers stays white in a direct picture, and elsewhere holds index 0 or a bit
    // that is not set.
    for (int slot = 0; slot < map.components; ++slot)
      channels_[slot] = NewConstantPixelBuffer(bounds, map.pixelSize == 1 ? 1 : 8, map.IsDirect() ? 255 : 0);
  }

  // `corner` is the pixel of the map that goes to the top left of the area.
  void ReadRows(const PixelMap& map, LongPoint corner, const LongRect& area) {
    const int rowBytes = map.UnpackedRowBytes();
    const int bandRows = std::min(static_cast<int>(kBytesInPiece / rowBytes), map.bounds.Height());
    const TTempBuffer memory(int64_t{bandRows} * rowBytes);
    const Plane band{memory.Bytes().data(), rowBytes};
    // The whole map is walked through, even the rows outside the source, because they stand in the
    // stream before the next opcode. With a source that begins at row 20 of 100 and an area at the
    // top, the rows run from -20 to 80.
    const int end = area.top - corner.v + map.bounds.Height();
    for (int top = area.top - corner.v; top < end; top += bandRows) {
      CheckForAbort();
      const int bottom = std::min(top + bandRows, end);
      for (int row = 0; row < bottom - top; ++row) ReadRow(reader_, map, {band.Row(row), size_t(rowBytes)});
      // Cuts the band down to the part that shows. A band wholly outside has been read by now and
      // is dropped.
      const LongRect part = IntersectLongRects(area, {top, area.left, bottom, area.right});
      if (!part.IsEmpty()) StoreRows(band.From({part.top - top, 0}), map, corner.h, part, channels_);
      UpdateProgress(reader_.GetPosition(), reader_.GetLength());
    }
  }

  void GiveImage() {
    // One channel counts as indexed at first, and the depth then tells a bitmap. That check has to
    // come before the table is looked at, since a bitmap needs none.
    ImageMode mode = channels_.CountPresent() > 1 ? ImageMode::kRGB : ImageMode::kIndexed;
    if (channels_.Depth() == 1) mode = ImageMode::kBitmap;
    if (mode == ImageMode::kIndexed && IsAllGrey(table_)) {
      // In a grey table the three colours are equal, so red alone turns each index into its grey.
      channels_[0]->MapThroughTable(table_.red);
      mode = ImageMode::kGreyscale;
    }
    if (mode == ImageMode::kIndexed) document_.Properties().colorTable = table_;
    document_.SetFormat(channels_.Bounds().Size(), {mode, channels_.Depth(), channels_.CountPresent()},
                        kErrPictBadFrame);
    document_.ImageData()->SetChannels(channels_);
  }

  TImageDocument& document_;
  TByteReader& reader_;
  int64_t start_;
  bool hasWordOpcodes_ = false;
  LongRect frame_;
  std::optional<Fixed> ownResolution_;
  std::optional<PICTPlacement> placement_;
  ChannelSet channels_;
  std::optional<uint32_t> seed_;
  IndexedColorTable table_;
  int pixelSize_ = 0;
};

}  // namespace
}  // namespace pict

// Puts the stream back to where it was, but leaves its byte order big-endian. Fourteen bytes are
// needed, up to the end of the version. Version 1 is known by two bytes alone, so its frame must
// not be empty either.
bool StartsAsPICT(TByteReader& reader) {
  constexpr uint32_t kVersion1 = 0x1101, kVersion2 = 0x001102FF;
  if (reader.Remaining() < pict::kPlaceOfFirstOpcode + 4) return false;
  const int64_t start = reader.GetPosition();
  reader.SetByteOrder(ByteOrder::kBigEndian);
  reader.Skip(2);
  const ShortRect frame = reader.ReadShortRect();
  const uint32_t version = reader.ReadUnsignedLong();
  reader.Seek(start);
  return version == kVersion2 || (version >> 16 == kVersion1 && !frame.IsEmpty());
}

int ReadPICT(TImageDocument& document, TByteReader& reader) {
  return pict::PICTReader(document, reader).Read();
}
