/*
 * Writes a document as a PICT picture with a single pixel opcode. The constructor settles the
 * pixel size, the colour table, the packing and the frame, and fails there if a row would be too
 * long. Write then puts out the header, the rows and the end, and goes back to fill in the size.
 * The rows are loaded and packed in pieces, in parallel, before they go to the stream.
 */
#include <algorithm>
#include <cmath>
#include <ctime>

#include "codes/formats/pict.h"
#include "document/formats/resource_blocks.h"
#include "document/image/image_document.h"
#include "formats/pict/pict_codec.h"
#include "formats/pict/pixel_map.h"
#include "foundation/services.h"
#include "foundation/streams/byte_writer.h"
#include "pixels/coding/pieces.h"
#include "pixels/flat_buffer.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/rows/file_rows.h"
#include "pixels/rows/packbits_rows.h"

namespace pict {
namespace {

constexpr uint16_t kOwnCommentKind = 498;
// Four bytes of code, two of zeros, eight of frame and eight of mark. It has to follow when one of
// them changes.
constexpr uint16_t kOwnCommentSize = 22;
constexpr std::string_view kOwnCommentMark = "Brevanto";

// White first. Answers the index for each grey.
MapTable PrepareGreyTable(int depth, PixelMap& map) {
  // The depth is 2, 4 or 8. With 4 bits there are 16 greys, each 17 darker than the one before,
  // from 255 down to 0.
  const int last = (1 << depth) - 1;
  map.pixelSize = depth;
  map.seed = depth + 32;
  map.colorCount = last + 1;
  for (int i = 0; i <= last; ++i) map.table.red[i] = static_cast<uint8_t>(255 - i * 255 / last);
  map.table.green = map.table.blue = map.table.red;
  MapTable indices;
  for (int grey = 0; grey < 256; ++grey)
    indices[grey] = static_cast<uint8_t>(((255 - grey) * last + 127) / 255);
  return indices;
}

// Each colour once, between white and black; those two are added only while there is room. Answers the new
// index for each old one.
MapTable PrepareIndexedColorTable(const IndexedColorTable& table, PixelMap& map) {
  using Color = std::array<uint8_t, 3>;
  constexpr Color kWhite = {255, 255, 255}, kBlack = {0, 0, 0};
  const auto colorAt = [&](size_t i) { return Color{table.red[i], table.green[i], table.blue[i]}; };
  MapTable indices;
  std::vector<Color> colors;
  const auto add = [&](const Color& color) {
    if (colors.size() < indices.size() && std::ranges::count(colors, color) == 0) colors.push_back(color);
  };
  // The document's colours go in before white and black, so that none of them can be left without
  // room. At most 256 can differ, and so the search below finds each one.
  for (size_t i = 0; i < indices.size(); ++i) add(colorAt(i));
  add(kWhite);
  add(kBlack);
  // Stable, so that the colours between white and black keep the order of the old table.
  std::ranges::stable_sort(colors, {}, [&](const Color& color) {
    return color == kWhite ? 0 : color == kBlack ? 2 : 1;
  });

  for (size_t i = 0; i < indices.size(); ++i)
    indices[i] = static_cast<uint8_t>(std::ranges::find(colors, colorAt(i)) - colors.begin());
  for (const Color& color : colors) {
    map.table.red[map.colorCount] = color[0];
    map.table.green[map.colorCount] = color[1];
    map.table.blue[map.colorCount++] = color[2];
  }
  // The smallest depth that holds the indices: 4 colours take 2 bits, 5 take 4 and 17 take 8.
  map.pixelSize = map.colorCount <= 4 ? 2 : map.colorCount <= 16 ? 4 : 8;
  // Unlike that of any other table.
  constexpr int64_t kSpread = 1 << 19, kFirstSeed = 1 << 22;
  // Both parts are kept below kSpread, so the sum stays between 4194304 and 5242878 as long as the
  // ticks are not negative.
  map.seed =
      static_cast<uint32_t>(kFirstSeed + GetServices().ticks() % kSpread + std::time(nullptr) % kSpread);
  return indices;
}

class PICTWriter {
public:
  PICTWriter(const TImageDocument& document, TByteWriter& writer, const PICTOptions& options)
      : writer_(writer), start_(writer.GetPosition()), channels_(document.GetFlattenedChannels()) {
    map_.bounds = document.GetBounds();
    map_.horizontalResolution = map_.verticalResolution = document.Resolution();
    map_.components = CountPICTChannels(document);
    // Only 32 bits have room for an alpha channel, so with four components the chosen depth does
    // not count.
    if (document.Mode() == ImageMode::kRGB) map_.pixelSize = map_.components == 4 ? 32 : options.rgbDepth;
    if (document.Mode() == ImageMode::kGreyscale) indices_ = PrepareGreyTable(options.greyDepth, map_);
    if (document.Mode() == ImageMode::kIndexed)
      indices_ = PrepareIndexedColorTable(document.Properties().colorTable, map_);
    // Needs the final pixel size, so it must stay behind the tables, which set it.
    map_.rowBytes = RowBytesFor(map_.bounds.Width(), map_.pixelSize);
    if (map_.rowBytes > kLongestRow) RaiseFailure(kErrPictTooWide);
    if (map_.IsDirect()) map_.packType = map_.pixelSize == 32 ? PackType::kPlanes : PackType::kWords;
    // Stands last because it overrules the packing chosen above: short rows are stored as they
    // are.
    if (map_.rowBytes < kShortestPackedRow) map_.packType = PackType::kNone;

    const auto inPoints = [&](int32_t pixels) {
      // 301 pixels at 300 per inch make 72 points. One pixel would round to 0, so the result is
      // held at 1 or more, since a reader such as ours refuses an empty frame.
      const double points = std::round(pixels / FixedToReal(document.Resolution()) * kPointsInInch);
      return static_cast<int32_t>(std::clamp<double>(points, 1, kMaxImageSide));
    };
    frame_ = LongRect::OfSize({inPoints(map_.bounds.Height()), inPoints(map_.bounds.Width())});
  }

  // The size is known only at the end, so the writer goes back to its place and then returns
  // behind the last byte. Just the lower 16 bits fit: a picture of 70000 bytes gets 4464.
  void Write() {
    writer_.SetByteOrder(ByteOrder::kBigEndian);
    WriteHeader();
    WritePixels();
    WriteOpcode(Opcode::kEnd);
    const int64_t end = writer_.GetPosition();
    writer_.Seek(start_);
    writer_.WriteShort(static_cast<uint16_t>(end - start_));
    writer_.Seek(end);
  }

private:
  // Version 1 gets no header here and so has no place for the resolution. It serves only where
  // points and pixels are the same.
  bool IsVersion1() const { return map_.pixelSize == 1 && frame_ == map_.bounds; }
  void WriteRect(const LongRect& rect) { writer_.WriteShortRect(ToShortRect(rect)); }

  void WriteOpcode(Opcode opcode) {
    if (IsVersion1()) return writer_.WriteByte(static_cast<uint8_t>(opcode));
    // In version 2 each opcode begins at an even place, counted from the start of the picture.
    // Packed rows may end at an odd one, and the reader skips the same byte.
    writer_.WriteZeros((writer_.GetPosition() - start_) % 2);
    writer_.WriteShort(static_cast<uint16_t>(opcode));
  }

  void WriteHeader() {
    // Holds the place until Write knows the size.
    writer_.WriteShort(0);  // the size
    WriteRect(frame_);
    WriteOpcode(Opcode::kVersion);
    if (IsVersion1()) {
      writer_.WriteByte(1);
    } else {
      writer_.WriteShort(0x02FF);
      WriteOpcode(Opcode::kHeader);
      // From here to the last zeros the header takes 24 bytes, the number that the reader skips
      // for this opcode. The reader takes the resolution and the rectangle in pixels from it.
      writer_.WriteShortArray(std::array<int16_t, 2>{kExtendedHeader, 0});
      writer_.WriteLongArray(std::array{map_.horizontalResolution, map_.verticalResolution});
      WriteRect(map_.bounds);
      writer_.WriteLong(0);
    }
    WriteOpcode(Opcode::kLongComment);
    writer_.WriteShort(kOwnCommentKind);
    writer_.WriteShort(kOwnCommentSize);
    writer_.WriteCode(kImageResourceType);
    writer_.WriteShort(0);
    WriteRect(frame_);
    writer_.WriteText(kOwnCommentMark);

    // Behind the header everything counts pixels, not the frame's points.
    WriteOpcode(Opcode::kClip);
    writer_.WriteShort(kSizeOfRectRegion);
    WriteRect(map_.bounds);
  }

  void WritePixels() {
    WriteOpcode(map_.OpcodeToWrite());
    map_.Write(writer_);
    // Source and destination are both the whole bounds, so the pixels are not scaled.
    WriteRect(map_.bounds);
    WriteRect(map_.bounds);
    writer_.WriteShort(
        static_cast<uint16_t>(map_.IsDirect() ? TransferMode::kDitherCopy : TransferMode::kCopy));

    const int rows = static_cast<int>(kBytesInPiece / map_.rowBytes);
    // Runs for several pieces at once, so LoadRows and Pack must go on working in buffers of their
    // own and change no member.
    const auto make = [&](int index) {
      const LongRect band = map_.bounds.Intersect({index * rows, 0, (index + 1) * rows, map_.bounds.right});
      return map_.IsPacked() ? Pack(LoadRows(band)) : LoadRows(band);
    };
    // Rounds the number of pieces up: 100 rows at 40 a piece make 3. The last band is cut off at
    // the bounds.
    MakePiecesInParallel((map_.bounds.Height() - 1) / rows + 1, Progress::kShown, make,
                         [&](int, std::span<const uint8_t> bytes) { writer_.WriteBytes(bytes); });
  }

  std::vector<uint8_t> LoadRows(const LongRect& band) const {
    // Begins as zeros, so bytes that no sample fills, such as the padding at the end of a row,
    // have a fixed value.
    std::vector<uint8_t> bytes(size_t(band.Height()) * map_.UnpackedRowBytes());
    Plane to{bytes.data(), map_.UnpackedRowBytes()};
    if (map_.pixelSize == 1) {
      LoadPlaneFromPixelBuffer(*channels_[0], band, BitPlane{to.data, to.rowStep});
    } else if (!map_.IsDirect()) {
      TFlatPixelBuffer samples(band);
      samples.LoadFrom(*channels_[0]);
      // Turns greys or old indices into those of the written table, which has white first. This
      // has to happen before packing, while each sample still has its own byte.
      rows::MapRows(samples.Pixels(), samples.Pixels(), band.Size(), indices_);
      rows::PackSmallSamples(samples.Pixels(), map_.pixelSize, to, band.Size());
    } else if (map_.pixelSize == 16) {
      TFlatPixelBuffer red(band), green(band), blue(band);
      for (int slot = 0; TFlatPixelBuffer * color : {&red, &green, &blue})
        color->LoadFrom(*channels_[slot++]);
      // Two bytes a pixel: the plane itself takes the high bytes and the shifted one the low
      // bytes.
      to.columnStep = 2;
      rows::PackRGB555({red.Pixels(), green.Pixels(), blue.Pixels()}, to, to.Shifted(1), band.Size());
    } else {
      for (int slot = 0; slot < map_.components; ++slot)
        LoadPlaneFromPixelBuffer(*channels_[slot], band, map_.SamplesOf(slot, to));
    }
    return bytes;
  }

  // Packs each row by itself and puts its count before it, in one byte or two by the rule of
  // HasLongCounts. The buffer for a packed row is made for the worst case, since packing can make
  // a row longer.
  std::vector<uint8_t> Pack(std::span<const uint8_t> unpacked) const {
    const int rowBytes = map_.UnpackedRowBytes();
    std::vector<uint8_t> bytes, packed(rows::MostPackedBytes(rowBytes));
    TByteWriter writer(bytes);
    for (; !unpacked.empty(); unpacked = unpacked.subspan(rowBytes)) {
      uint16_t count = 0;
      if (map_.packType == PackType::kWords) {
        // Pixels of 16 bits are packed in whole words, so that runs of the same colour are found.
        // All else is packed by bytes.
        count = static_cast<uint16_t>(rows::PackWords(unpacked.first(rowBytes), packed.data()));
      } else {
        rows::PackRows({unpacked.data(), rowBytes}, {1, rowBytes}, packed.data(), {&count, 1});
      }
      map_.HasLongCounts() ? writer.WriteShort(count) : writer.WriteByte(static_cast<uint8_t>(count));
      writer.WriteBytes(std::span(packed).first(count));
    }
    return bytes;
  }

  TByteWriter& writer_;
  int64_t start_;
  ChannelSet channels_;
  PixelMap map_;
  // Used for grey and indexed documents only; the other modes store their samples without it.
  MapTable indices_ = {};
  LongRect frame_;  // in points
};

}  // namespace
}  // namespace pict

// The channels of an RGB document behind the first alpha channel are left out: five give 4. Other
// modes give 1, whatever else they hold.
int CountPICTChannels(const TImageDocument& document) {
  return document.Mode() == ImageMode::kRGB ? std::min(document.CountChannels(), 4) : 1;
}

void WritePICT(const TImageDocument& document, TByteWriter& writer, const PICTOptions& options) {
  pict::PICTWriter(document, writer, options).Write();
}
