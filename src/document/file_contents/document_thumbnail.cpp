/*
 * Makes a small picture of a document, packs it as a JPEG record into a resource block, and gets
 * such a picture back from the blocks of a file. Both record layouts share the checks of geometry
 * and depth, and their pixels pass through ImageOfPlanes as three color planes. The fields have to
 * be read in the order in which they are stored. A check that doesn't hold raises kErrDamagedData,
 * which ReadThumbnailOfBlocks catches in order to try the other layout.
 */
#include "document/file_contents/document_thumbnail.h"

#include <algorithm>

#include "document/formats/jpeg_streams.h"
#include "document/formats/resource_ids.h"
#include "document/image/image_document.h"
#include "document/image/thumbnail.h"
#include "document/shapes/draw_words.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "graphics/drawing/resample.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/rows/pixel_plane.h"

namespace {

constexpr int kThumbnailSide = 128;
constexpr int kLargestThumbnailSide = 2048;  // of one that is read
constexpr int kThumbnailBits = 24;
// Planes 0, 1 and 2 mean these lanes both when compressing and when reading, so the order must
// stay the same for both.
constexpr Lane kColorLanes[] = {Lane::kRed, Lane::kGreen, Lane::kBlue};

// The values are stored in the file. The check in ReadThumbnailRecord relies on kJpeg being the
// greatest.
enum class ThumbnailForm : uint32_t { kRaw = 0, kJpeg = 1 };

// Rows are filled up to a multiple of 4 bytes: 5 pixels have 120 bits, (120 + 31) / 32 = 4 words,
// so 16 bytes instead of 15.
constexpr uint32_t PaddedRowBytes(int width) {
  return (width * kThumbnailBits + 31) / 32 * 4;
}

// Fills the room along one side and keeps the proportions, which also enlarges a small size. 1000
// high by 2000 wide in 128 by 128 gives 64 by 128. The shapes are compared by cross products in 64
// bits, and a very narrow picture keeps at least 1 pixel. A size that is zero both ways would
// divide by zero.
LongPoint FittedSize(LongPoint size, LongPoint room) {
  if (int64_t{size.h} * room.v >= int64_t{size.v} * room.h)
    return {std::max(size.v * room.h / size.h, 1), room.h};
  return {room.v, std::max(size.h * room.v / size.v, 1)};
}

void DemandOfThumbnail(bool isSound) {
  if (!isSound) RaiseFailure(kErrDamagedData);
}

LongPoint ReadThumbnailGeometry(TByteReader& reader) {
  const int32_t width = reader.ReadLong();
  const int32_t height = reader.ReadLong();
  // This comes before the products below and bounds them: at most 6144 bytes a row and 12,582,912
  // in all.
  DemandOfThumbnail(std::min(width, height) >= 1 && std::max(width, height) <= kLargestThumbnailSide);
  DemandOfThumbnail(reader.ReadUnsignedLong() == PaddedRowBytes(width));
  DemandOfThumbnail(reader.ReadUnsignedLong() == PaddedRowBytes(width) * height);
  // The record has the width first, a LongPoint the vertical part.
  return {height, width};
}

void ReadThumbnailDepth(TByteReader& reader) {
  // The && fixes the order of the two reads.
  DemandOfThumbnail(reader.ReadShort() == kThumbnailBits && reader.ReadShort() == 1);
}

platform::Image ImageOfPlanes(LongPoint size, const std::function<ConstPlane(int color)>& planeOf) {
  // Only the three color lanes are copied below; anything else in a pixel keeps its value from
  // kBlackPixel.
  platform::Image image(size, 1, platform::kBlackPixel);
  const PixelPlane pixels{image.Row(0), size.h};
  for (int color = 0; color < 3; ++color)
    rows::CopyRows(planeOf(color), pixels.Samples(kColorLanes[color]), size);
  return image;
}

// Blue comes first.
platform::Image ReadRawThumbnail(TByteReader& reader, LongPoint size) {
  const std::vector<uint8_t> bytes = reader.ReadBytes(int64_t{PaddedRowBytes(size.h)} * size.v);
  return ImageOfPlanes(size, [&](int color) {
    // Red, as color 0, starts at byte 2 of each 3-byte pixel, and blue at byte 0.
    return ConstPlane{&bytes[2 - color], PaddedRowBytes(size.h), 3};
  });
}

platform::Image DecompressThumbnail(std::span<const uint8_t> data, LongPoint size) {
  const jpeg::JPEGImageInfo info = jpeg::ReadHeader(data).info;
  // The band below is laid out by the size in the record, so the JPEG header has to agree with it
  // before anything is decoded.
  DemandOfThumbnail(LongPoint{info.rows, info.columns} == size && info.components == 3);
  const TJPEGBand band(size, info.components);
  const auto tile = band.As<jpeg::Tile>();
  jpeg::Decoder(data).ReadBand({&tile, 1}, size.v);
  return ImageOfPlanes(size, [&](int color) { return band.PlaneOf(color); });
}

std::vector<uint8_t> CompressThumbnail(platform::Image image) {
  const LongPoint size = image.Size();
  const TJPEGBand band(size, 3);
  const PixelPlane pixels{image.Row(0), size.h};
  for (int color = 0; color < 3; ++color)
    rows::CopyRows(pixels.Samples(kColorLanes[color]), band.PlaneOf(color), size);

  std::vector<uint8_t> data;
  // The encoder hands over its output in pieces, which are appended to data; the stream is
  // complete only after Finish.
  jpeg::Encoder encoder({.columns = size.h, .rows = size.v}, [&](std::span<const uint8_t> bytes) {
    data.insert(data.end(), bytes.begin(), bytes.end());
  });
  const auto tile = band.As<jpeg::ConstTile>();
  encoder.WriteBand({&tile, 1}, size.v);
  encoder.Finish();
  return data;
}

platform::Image ReadThumbnailRecord(TByteReader& reader) {
  const auto form = static_cast<ThumbnailForm>(reader.ReadUnsignedLong());
  const LongPoint size = ReadThumbnailGeometry(reader);
  const uint32_t compressedSize = reader.ReadUnsignedLong();
  ReadThumbnailDepth(reader);
  // An unknown form is refused here, after the cast. The compressed size must not be zero even for
  // a raw picture, whose length comes from the geometry.
  DemandOfThumbnail(compressedSize != 0 && form <= ThumbnailForm::kJpeg);
  if (form == ThumbnailForm::kRaw) return ReadRawThumbnail(reader, size);
  return DecompressThumbnail(reader.ReadBytes(compressedSize), size);
}

platform::Image ReadOldThumbnailRecord(TByteReader& reader) {
  const LongPoint size = ReadThumbnailGeometry(reader);
  // The geometry alone can't tell: a newer record of 2 by 4 pixels starts with 1, 2, 4, 8, which
  // passes as width 1, height 2, 4 bytes a row and 8 in all. An old picture 1 pixel wide is
  // refused with it.
  DemandOfThumbnail(size.h > 1);  // 1 is the start of the newer record
  ReadThumbnailDepth(reader);
  return ReadRawThumbnail(reader, size);
}

// Of a file with both, the older one counts.
constexpr std::pair<uint16_t, platform::Image (*)(TByteReader&)> kThumbnailReaders[] = {
    {resource_id::kOldThumbnail, ReadOldThumbnailRecord}, {resource_id::kThumbnail, ReadThumbnailRecord}};

platform::Image ReducedToFit(platform::Image image, LongPoint room) {
  // FittedSize would enlarge a picture that already fits, so that one is returned as it is.
  if (LongRect::OfSize(room).ContainsRect(image.Bounds())) return image;
  const LongRect wanted = LongRect::OfSize(FittedSize(image.Size(), room));
  return Resample(PixelMapReader(ToPixelMap(image)),
                  {image.Bounds(), image.Bounds(), wanted, Stretch::kHalftone}, wanted);
}

}  // namespace

platform::Image BuildDocumentThumbnail(const TImageDocument& document) {
  TThumbnail thumbnail;
  thumbnail.Build(document, {.channel = document.CompositeChannel()},
                  FittedSize(document.GetBounds().Size(), {kThumbnailSide, kThumbnailSide}));
  platform::Image image(thumbnail.Size());
  std::ranges::copy(thumbnail.Pixels(), image.Pixels().begin());
  const RealPoint full = ToRealPoint(document.GetBounds().Size());
  // The words come after the pixels, which would overwrite them. Each axis has its own scale
  // because the shorter side is cut to whole pixels: 300 by 2000 becomes 19 by 128, with scales of
  // about 0.0633 and 0.064.
  DrawRealTextItems(document, image, image.Bounds(), {}, {image.Size().v / full.v, image.Size().h / full.h});
  return image;
}

ImageResourceBlock ThumbnailBlock(const platform::Image& thumbnail) {
  const LongPoint size = thumbnail.Size();
  // Compressed ahead of the record, since its length is written before its bytes.
  const std::vector<uint8_t> compressed = CompressThumbnail(thumbnail);
  ImageResourceBlock block{.id = resource_id::kThumbnail};
  TByteWriter writer(block.data);
  // The fields follow the order of ReadThumbnailRecord. For 128 wide and 64 high, a row has 384
  // bytes and the whole 24,576, which describe the unpacked picture.
  writer.WriteLong(static_cast<uint32_t>(ThumbnailForm::kJpeg));
  writer.WriteLong(size.h);
  writer.WriteLong(size.v);
  writer.WriteLong(PaddedRowBytes(size.h));
  writer.WriteLong(PaddedRowBytes(size.h) * size.v);
  writer.WriteLong(static_cast<uint32_t>(compressed.size()));
  writer.WriteShort(kThumbnailBits);
  writer.WriteShort(1);  // planes
  writer.WriteBytes(compressed);
  return block;
}

platform::Image ReadThumbnailOfBlocks(const ImageResourceBlocks& blocks, LongPoint largestSize) {
  // The order of the table decides, not that of the blocks. Of each id only the first block is
  // tried.
  for (const auto& entry : kThumbnailReaders) {
    const auto block = std::ranges::find_if(blocks, [&](const ImageResourceBlock& candidate) {
      return candidate.type == kImageResourceType && candidate.id == entry.first;
    });
    if (block == blocks.end()) continue;
    TByteReader reader(block->data);
    platform::Image image;
    // A record that fails to read is passed over, and the loop goes on to the next layout.
    if (!Protect([&] { image = entry.second(reader); })) return ReducedToFit(std::move(image), largestSize);
  }
  return {};
}
