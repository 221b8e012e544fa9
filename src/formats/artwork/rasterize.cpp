/*
 * Turns a recorded drawing into channels of pixels and prepares a document to hold them. The
 * artwork is painted in RGB, tile by tile, and then converted if another mode is wanted, with its
 * coverage kept as transparency. SetFormatForArtwork works out the size from the page and the
 * resolution.
 */
#include "formats/artwork/rasterize.h"

#include "codes/formats/artwork.h"
#include "commands/convert/convert_channels.h"
#include "document/image/image_document.h"
#include "document/image/image_size.h"
#include "formats/artwork/drawing/raster_port.h"
#include "pixels/flat_buffer.h"
#include "pixels/tile_iterator.h"

ChannelSet RasterizeArtwork(const TRecordedArtwork& artwork, const LongRect& bounds,
                            const LongRect& destination, ImageMode mode, Progress progress) {
  ChannelSet channels = ChannelSet::Allocate(ChannelMaskOfFirst(RasterPort::kCoveragePlane), bounds);
  const PixelBufferRef transparency = NewChannelBufferLike(bounds, *channels[0]);
  // The page is fitted to `destination`, which need not equal `bounds`; just the tiles of `bounds`
  // are painted.
  const RasterPort port(artwork.shapes, artwork.Page(), destination);
  const TTileIterator tiles(*transparency, bounds);
  // The threads share the port and the channels, but each writes just the pixels of its own tile.
  ForEachPieceInParallel({tiles.begin(), tiles.end()}, progress, [&](const LongRect& tile) {
    for (int slot = 0; const std::vector<uint8_t>& plane : port.Paint(tile)) {
      TPixelBuffer& channel = slot == RasterPort::kCoveragePlane ? *transparency : *channels[slot];
      StorePlaneInPixelBuffer(channel, tile, ConstPlane{plane.data(), tile.Width()});
      ++slot;
    }
  });
  if (mode != ImageMode::kRGB)
    channels = ConvertChannelSetMode(channels, {}, {.mode = mode}, Progress::kSilent);
  // Added last, because the conversion replaces the whole set and is meant for the colours alone.
  channels[kTransparencySlot] = transparency;
  return channels;
}

void SetFormatForArtwork(TImageDocument& document, const TRecordedArtwork& artwork, int resolution) {
  // More than any sheet, and yet a few bytes of a drawing can ask for it.
  constexpr int64_t kMostPixels = 64'000'000;
  const LongPoint size = Round(PointsToPixels(IntToFixed(resolution)).Apply(artwork.pageSize));
  // Multiplied in 64 bits and tested before any channel is allocated. At 150 pixels per inch a
  // page of 32767 points square would have sides of about 68,265 pixels, and their product does
  // not fit in 32 bits.
  if (int64_t{size.v} * size.h > kMostPixels) RaiseFailure(kErrDamagedTemplate);
  document.SetFormat(size, {ImageMode::kRGB, 8, ColorChannelCountForMode(ImageMode::kRGB)},
                     kErrDamagedTemplate);
  document.SetResolution(IntToFixed(resolution));
  document.AllocateChannels();
  document.FillChannels();
}
