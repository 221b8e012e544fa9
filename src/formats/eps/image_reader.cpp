/*
 * Fills a new document with the pixels that follow the current line of an EPS file. ReadPixelData
 * sends JPEG data through a decoder in one piece, and reads other data in bands of rows that
 * StoreBand spreads over the channels. Both ways compare the claimed size with the data before
 * MakeChannels allocates, so that order must be kept.
 */
#include "formats/eps/image_reader.h"

#include "codes/formats/eps.h"
#include "codes/jpeg.h"
#include "document/formats/jpeg_streams.h"
#include "document/image/image_document.h"
#include "jpeg/image_resources.h"
#include "pixels/flat_buffer.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/tile_iterator.h"

namespace {

void MakeChannels(TImageDocument& document, const EPSImageData& image) {
  document.SetFormat(image.size,
                     {.mode = image.mode, .depth = image.depth, .channelCount = image.CountColors()},
                     kErrBadEpsImage);
  document.AllocateChannels();
}

std::vector<uint8_t> ReadJpegData(EPSLineReader& lines, const EPSImageData& image, TImageDocument& document) {
  // JPEG data has no known length here, so everything up to the end of the stretch is taken. The
  // stream reads from this buffer, which must outlive it.
  const TTempBuffer text(lines.Remaining());
  lines.Bytes().ReadBytes(text.Bytes());
  TJPEGInputStream stream(text.Bytes(), JPEGWrapping::kAscii85);
  // The channels are made from the EPS description but filled from the JPEG, so the two must agree
  // on size and number of colours.
  if (stream.StoredSize() != image.size || stream.GetHeader().info.components != image.CountColors()) {
    RaiseFailure(kErrJpegUnreadable);
  }
  MakeChannels(document, image);
  stream.ReadImage(document.GetChannels(), {});
  if (image.mode == ImageMode::kCMYK && image.holdsInkAmounts) {
    for (int ink = 0; ink < image.CountColors(); ++ink) document.GetChannelRef(ink)->InvertAll();
  }
  return jpeg::FindEmbeddedResources(stream.GetHeader().segments).imageResources;
}

void StoreBand(Plane band, const LongRect& rect, const EPSImageData& image, const ChannelSet& channels) {
  // One-bit images have a single channel, and are inverted byte by byte before they are stored.
  if (image.depth == 1) {
    rows::InvertRows(band, {rect.Height(), static_cast<int32_t>(band.rowStep)});
    return StorePlaneInPixelBuffer(*channels[0], rect, ConstBitPlane{band.data, band.rowStep});
  }
  // Interleaved RGB with one pad channel steps 4 bytes a pixel, with the colours at 0, 1 and 2.
  // Otherwise each row holds the colours one after another: at a width of 100, the third begins at
  // byte 200. Pad channels come last and are passed over.
  if (image.interleaved) band.columnStep = image.CountColors() + image.padChannels;
  for (int slot = 0; slot < image.CountColors(); ++slot) {
    StorePlaneInPixelBuffer(*channels[slot], rect,
                            band.Shifted(slot * (image.interleaved ? 1 : image.size.h)));
  }
}

void ReadPlainData(EPSLineReader& lines, const EPSImageData& image, TImageDocument& document) {
  constexpr int kBandRows = 64;
  const bool isHex = image.encoding == PostScriptEncoding::kHex;
  // Rows are filled up to whole bytes: 10 pixels of one bit take 2 bytes. At eight bits, 100
  // pixels with three colours and a pad channel take 400.
  const int64_t rowBytes = (image.size.h * image.depth + 7) / 8 * (image.CountColors() + image.padChannels);
  // Hexadecimal data needs at least two characters a byte. Line breaks come on top, so this finds
  // just what is surely too short.
  if (rowBytes * image.size.v * (isHex ? 2 : 1) > lines.Remaining()) RaiseFailure(kErrEndOfFile);

  MakeChannels(document, image);
  const ChannelSet channels = document.GetChannels();
  const TTempBuffer memory(rowBytes * std::min(kBandRows, image.size.v));
  // The bands must come in order, from the top down, because each takes the next bytes of the
  // stream and reuses the same memory.
  ForEachPieceInOrder(BandsOf(*channels[0], kBandRows), [&](const LongRect& rect) {
    const std::span<uint8_t> bytes = memory.Bytes().first(rowBytes * rect.Height());
    isHex ? lines.Bytes().ReadHexBytes(bytes) : lines.Bytes().ReadBytes(bytes);
    StoreBand({bytes.data(), rowBytes}, rect, image, channels);
  });
}

}  // namespace

std::vector<uint8_t> ReadPixelData(EPSLineReader& lines, const EPSImageData& image,
                                   TImageDocument& document) {
  if (IsJpeg(image.encoding)) return ReadJpegData(lines, image, document);
  ReadPlainData(lines, image, document);
  return {};
}
