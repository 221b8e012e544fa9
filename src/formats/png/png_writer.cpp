/*
 * Writes a Raster as a PNG file without interlacing. WritePNG puts out the signature, the chunks
 * that must or may stand before the pixels, the pixels themselves and the closing chunk. The
 * pixels are cut into pieces of whole rows, filtered and packed in parallel, and written as a run
 * of IDAT chunks. Pieces share nothing but the raster, which is only read: each one loads the row
 * above it again for its filter.
 */
#include <algorithm>
#include <functional>

#include "formats/details/signatures.h"
#include "formats/png/chunks.h"
#include "formats/png/png_codec.h"
#include "formats/png/rows/png_rows.h"
#include "formats/png/texts.h"
#include "formats/raster/rows/transparency_rows.h"
#include "foundation/streams/byte_writer.h"
#include "pixels/coding/deflate.h"
#include "pixels/flat_buffer.h"
#include "pixels/rows/bit_rows.h"

namespace png {
namespace {

// Collects the data in memory first, because a chunk states its length ahead of its data.
void WriteChunkOf(TByteWriter& writer, FourCharCode type, const std::function<void(TByteWriter&)>& fill) {
  std::vector<uint8_t> data;
  TByteWriter dataWriter(data);
  fill(dataWriter);
  WriteChunk(writer, type, data);
}

// Modes other than indexed and RGB go out as grey, bitmaps among them. An indexed raster needs no
// case with alpha, since SetTransparency turns it into RGB.
ColorType ColorTypeOf(const Raster& raster) {
  using enum ColorType;
  if (raster.mode == ImageMode::kIndexed) return kPalette;
  if (raster.mode == ImageMode::kRGB) return raster.Transparency() ? kRGBAndAlpha : kRGB;
  return raster.Transparency() ? kGreyAndAlpha : kGrey;
}

// The layout that Unpack takes apart: keyword, packing flag and number, language, translated
// keyword, text. The five zeros end the keyword, fill the two numbers and leave the two strings
// behind them empty.
void WriteText(TByteWriter& writer, std::string_view keyword, std::string_view text) {
  WriteChunkOf(writer, "iTXt"_code, [&](TByteWriter& data) {
    data.WriteText(keyword);
    data.WriteZeros(5);  // its end; not packed; in no particular language
    data.WriteText(text);
  });
}

void WriteDetails(const PhotoDetails& details, TByteWriter& writer) {
  if (!details.exif.empty()) WriteChunk(writer, "eXIf"_code, details.exif);
  if (!details.xmp.empty()) WriteText(writer, kXmpPNGKeyword, details.xmp);
  if (details.iptc.empty()) return;
  // Stored as hexadecimal text under the keyword by which the reader finds it. The digits double
  // the size, hence the packed kind of chunk.
  const std::string profile = ToRawProfile("iptc", details.iptc);
  WriteChunkOf(writer, "zTXt"_code, [&](TByteWriter& data) {
    data.WriteText(kIPTCKeyword);
    data.WriteZeros(2);  // its end; the only way to pack
    data.WriteBytes(Deflate({reinterpret_cast<const uint8_t*>(profile.data()), profile.size()}));
  });
}

void WriteLeadingChunks(const Raster& raster, TByteWriter& writer) {
  WriteChunkOf(writer, "IHDR"_code, [&](TByteWriter& data) {
    data.WriteLongArray(std::array{raster.Bounds().Width(), raster.Bounds().Height()});
    data.WriteByte(static_cast<uint8_t>(raster.Depth()));
    data.WriteByte(static_cast<uint8_t>(ColorTypeOf(raster)));
    data.WriteZeros(3);  // deflated, filtered, not interlaced
  });
  // The profile has to stand before the palette, and both before the pixels.
  if (const auto& profile = raster.details.colorProfile; !profile.empty()) {
    WriteChunkOf(writer, "iCCP"_code, [&](TByteWriter& data) {
      data.WriteText("ICC");
      data.WriteZeros(2);  // its end; the only way to pack
      data.WriteBytes(Deflate(profile));
    });
  }
  if (raster.mode == ImageMode::kIndexed) {
    WriteChunkOf(writer, "PLTE"_code, [&table = raster.colorTable](TByteWriter& data) {
      // The whole table is written, used or not, so any index in the pixels has its entry.
      for (size_t i = 0; i < table.red.size(); ++i)
        data.WriteBytes(std::array{table.red[i], table.green[i], table.blue[i]});
    });
  }
  WriteChunkOf(writer, "pHYs"_code, [&](TByteWriter& data) {
    // The same number for both directions, as a raster has one resolution.
    for (int direction = 0; direction < 2; ++direction) data.WriteLong(ToPixelsPerMeter(raster.resolution));
    data.WriteByte(kPerMeter);
  });
  // Taken through c_str(), the description ends at its first zero, which the text of such a chunk
  // may not contain.
  if (!raster.description.empty()) WriteText(writer, kDescriptionKeyword, raster.description.c_str());
  WriteDetails(raster.details, writer);
  for (const PNGText& text : raster.texts) WriteChunk(writer, text.type, text.data);
}

int64_t RowBytesOf(const Raster& raster) {
  // Transparency counts as a channel here. Rows are filled up to a whole byte, so 10 pixels of a
  // bitmap take 17 / 8 = 2 bytes.
  return (int64_t{raster.Bounds().Width()} * raster.channels.CountPresent() * raster.Depth() + 7) / 8;
}

int PixelBytesOf(const Raster& raster) {
  // A bitmap would give 1 / 8 = 0, but the filters need a step of at least 1.
  return std::max(raster.channels.CountPresent() * raster.Depth() / 8, 1);
}

void LoadRows(const Raster& raster, const LongRect& area, Plane to) {
  if (raster.Depth() == 1) {
    const BitPlane bits{to.data, to.rowStep};
    LoadPlaneFromPixelBuffer(*raster.channels[0], area, bits);
    // In a PNG a set bit of grey is white, the reverse of how the raster keeps bitmaps.
    return rows::InvertBitRows(bits, area.Size());
  }
  // Interleaves the channels: each goes into the same pixels, one sample further on, which is 2
  // bytes at a depth of 16.
  for (int sample = 0; const TPixelBuffer* channel : raster.channels.PresentBuffers())
    LoadPlaneFromPixelBuffer(*channel, area, to.Shifted(sample++ * raster.Depth() / 8));
  // Has to wait until the transparency, too, is loaded into `to`.
  if (raster.Transparency()) WhitenHiddenPixels(to, raster.CountColors(), area.Size());
}

// Each row behind the byte that names its filter.
std::vector<uint8_t> FilteredRows(const Raster& raster, const LongRect& band) {
  const int64_t rowBytes = RowBytesOf(raster);
  // The first row is the one above the band: zeros above the picture.
  std::vector<uint8_t> memory((band.Height() + 1) * rowBytes);
  const Plane pixels{memory.data(), rowBytes, PixelBytesOf(raster)};
  // The top band has no row above to load; its rows then start at row 1 of the memory, and row 0
  // stays zeros, as the filter expects.
  const int rowsAbove = band.top > raster.Bounds().top ? 1 : 0;
  LoadRows(raster, band.PlusSides({-rowsAbove, 0, 0, 0}), pixels.From({1 - rowsAbove, 0}));

  // Neighbours in a bitmap or among palette indices say little about each other's value, so
  // differences would hardly pack better there.
  const bool isSmooth = raster.mode == ImageMode::kGreyscale || raster.mode == ImageMode::kRGB;
  std::vector<uint8_t> filtered(band.Height() * (rowBytes + 1));
  for (int row = 0; row < band.Height(); ++row) {
    // Row + 1 in the memory is this row and row is the one above. Filtering writes elsewhere, so
    // the next row still finds its original neighbours.
    const std::span<const uint8_t> bytes(pixels.Row(row + 1), rowBytes);
    uint8_t* to = &filtered[row * (rowBytes + 1)];
    *to++ = static_cast<uint8_t>(isSmooth ? Filter::kPaeth : Filter::kNone);
    if (isSmooth) {
      ApplyPaethFilter(bytes, pixels.Row(row), PixelBytesOf(raster), to);
    } else {
      std::ranges::copy(bytes, to);
    }
  }
  return filtered;
}

void WritePixels(const Raster& raster, TByteWriter& writer, Progress progress) {
  const LongRect bounds = raster.Bounds();
  // At least one row, even when a single row is larger than a piece.
  const int rows = static_cast<int>(std::max<int64_t>(kBytesInPiece / RowBytesOf(raster), 1));
  const auto makePiece = [&](int index) {
    const int top = bounds.top + index * rows;
    // The last piece may be shorter: 10 rows in pieces of 4 give (10 + 3) / 4 = 3 pieces, the last
    // with 2 rows.
    return FilteredRows(raster, {top, bounds.left, std::min(top + rows, bounds.bottom), bounds.right});
  };
  // The IDAT chunks form one packed stream when joined, so the packed runs must be written in the
  // order of the pieces.
  DeflateInParallel((bounds.Height() + rows - 1) / rows, makePiece,
                    [&](std::span<const uint8_t> packed) { WriteChunk(writer, "IDAT"_code, packed); },
                    progress);
}

}  // namespace
}  // namespace png

void WritePNG(const Raster& raster, TByteWriter& writer, Progress progress) {
  // Numbers in a PNG file have their high byte first.
  writer.SetByteOrder(ByteOrder::kBigEndian);
  writer.WriteBytes(png::kSignature);
  png::WriteLeadingChunks(raster, writer);
  png::WritePixels(raster, writer, progress);
  png::WriteChunk(writer, "IEND"_code, {});
}
