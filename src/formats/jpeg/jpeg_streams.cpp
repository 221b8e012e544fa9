/*
 * Moves pixels between the tiles of an image's channels and a JPEG decoder or encoder, one band of
 * rows after the other. Reading has two paths: the decoder fills the tiles directly, or, if the
 * image has to be turned, fills a band in memory that is then stored turned. Writing tries to lend
 * each band's tiles to the encoder and otherwise hands it a copy. The codecs go through the rows
 * in sequence, so the bands must be visited in order, and the encoder is finished after the last
 * one.
 */
#include "formats/jpeg/jpeg_streams.h"

#include <algorithm>
#include <vector>

#include "foundation/progress/abort.h"
#include "foundation/streams/byte_writer.h"
#include "pixels/parallel.h"
#include "pixels/tile_iterator.h"
#include "pixels/tile_lock.h"

namespace {

// Both codecs get this as a callback, so that an abort can be noticed while they work.
void PollForAbort() {
  CheckForAbort();
}

std::vector<LongRect> BandsOf(const TPixelBuffer& channel, Orientation along = Orientation::kHorizontal) {
  const TBandIterator bands(channel, channel.Bounds(), 0, along);
  return {bands.begin(), bands.end()};
}

// The encoder takes rows in multiples that tiles know nothing of. So there is a band inside each row of
// tiles, and a thin one across each seam.
std::vector<LongRect> EncoderBandsOf(const TPixelBuffer& channel) {
  constexpr int kMultiple = jpeg::Encoder::kRowMultiple;
  const LongRect& bounds = channel.Bounds();
  std::vector<LongRect> bands;
  for (int top = bounds.top; top < bounds.bottom; top = bands.back().bottom) {
    const int tileBottom = channel.GetTileRectAt({top, bounds.left}).bottom;
    // With a multiple of 16 and tiles of 100 rows, the first band has 96 rows. At row 96 only 4
    // are left in the tile, so the maximum makes it 16, up to row 112, and the next band is inside
    // the second tile.
    const int rows = std::max((tileBottom - top) / kMultiple, 1) * kMultiple;
    bands.push_back({top, bounds.left, std::min(top + rows, bounds.bottom), bounds.right});
  }
  return bands;
}

}  // namespace

// The first factor is widened so that the whole product is computed in 64 bits.
TJPEGBand::TJPEGBand(LongPoint size, int components)
    : size_(size), components_(components), memory_(int64_t{size.v} * size.h * components) {}

// The planes lie one behind the other without gaps. In a band of 16 rows and 1000 columns,
// component 2 begins at byte 32000.
Plane TJPEGBand::PlaneOf(int component) const {
  return {memory_.Bytes().data() + ptrdiff_t{component} * size_.v * size_.h, size_.h};
}

TJPEGInputStream::TJPEGInputStream(std::span<const uint8_t> file)
    : decoder_(file, jpeg::Scale::kFull, PollForAbort) {}

void TJPEGInputStream::ReadImage(const ChannelSet& channels, Uprighting uprighting) {
  if (uprighting == Uprighting()) {
    ReadIntoTiles(channels);
  } else {
    ReadAndTurn(channels, uprighting);
  }
}

void TJPEGInputStream::ReadIntoTiles(const ChannelSet& channels) {
  ForEachPieceInOrder(BandsOf(*channels[0]), [&](const LongRect& band) {
    // The tiles hold bare pointers, so the locks have to last until the band is decoded.
    std::vector<TTileWriteLock> locks;
    std::vector<jpeg::Tile> tiles;
    for (const LongRect& piece : TTileIterator(*channels[0], band)) {
      jpeg::Tile& tile = tiles.emplace_back(jpeg::Tile{.columns = piece.Width()});
      for (int slot = 0; slot < Components(); ++slot) {
        const Plane pixels = locks.emplace_back(TTileWriteLock::Replacing(*channels[slot], piece)).Pixels();
        tile.planes[slot] = pixels.data;
        tile.rowBytes = pixels.rowStep;
      }
    }
    decoder_.ReadBand(tiles, band.Height());
  });
}

// Each band of stored rows becomes one row or one column of tiles.
void TJPEGInputStream::ReadAndTurn(const ChannelSet& channels, Uprighting uprighting) {
  const bool transposed = uprighting.transposed;
  auto bands = BandsOf(*channels[0], transposed ? Orientation::kVertical : Orientation::kHorizontal);
  const auto storedRowsOf = [&](const LongRect& band) { return transposed ? band.Width() : band.Height(); };
  // Sized before the bands are reversed: the last one may be cut short by the edge of the image,
  // and would then come first.
  const TJPEGBand stored({storedRowsOf(bands.front()), decoder_.Columns()}, Components());
  const auto tile = stored.As<jpeg::Tile>();

  // The decoder delivers the stored top first. Upside down, with 250 rows in tiles of 100, the
  // first 50 stored rows belong in rows 200 to 250. When transposed, stored rows become columns,
  // so mirroring decides instead.
  if (transposed ? uprighting.mirrored : uprighting.upsideDown) std::ranges::reverse(bands);
  ForEachPieceInOrder(bands, [&](const LongRect& band) {
    decoder_.ReadBand({&tile, 1}, storedRowsOf(band));
    for (int slot = 0; slot < Components(); ++slot) {
      // The flips are about the band's own size, so a short band does not take in unused rows of
      // the buffer.
      StorePlaneInPixelBuffer(*channels[slot], band, uprighting.View(stored.PlaneOf(slot), band.Size()));
    }
  });
}

// The encoder keeps a reference to the writer, which must outlive this stream.
TJPEGOutputStream::TJPEGOutputStream(TByteWriter& writer, const jpeg::JPEGCompressParams& params)
    : components_(params.components),
      encoder_(
          params, [&writer](std::span<const uint8_t> bytes) { writer.WriteBytes(bytes); }, PollForAbort) {}

void TJPEGOutputStream::WriteImage(const ChannelSet& channels) {
  ForEachPieceInOrder(EncoderBandsOf(*channels[0]), [&](const LongRect& band) {
    if (!WriteFromTiles(channels, band)) WriteFromCopy(channels, band);
  });
  encoder_.Finish();
}

// False if the tiles are not as the encoder takes them: across a seam, of odd width, or some of them uniform.
bool TJPEGOutputStream::WriteFromTiles(const ChannelSet& channels, const LongRect& band) {
  std::vector<TTileReadLock> locks;
  std::vector<jpeg::ConstTile> tiles;
  for (const LongRect& piece : TTileIterator(channels.PresentBuffers(), band)) {
    // Across a seam the pieces are lower than the band. An odd width is accepted only at the right
    // end, where no tile follows that would begin on an odd column.
    if (piece.Height() != band.Height() || (piece.Width() % 2 != 0 && piece.right != band.right))
      return false;
    jpeg::ConstTile& tile = tiles.emplace_back(jpeg::ConstTile{.columns = piece.Width()});
    for (int slot = 0; slot < components_; ++slot) {
      const ConstPlane pixels = locks.emplace_back(*channels[slot], piece.TopLeft()).Pixels();
      // A tile has one row step for all its planes, so the first slot sets it and the others must
      // agree.
      if (slot > 0 && pixels.rowStep != tile.rowBytes) return false;
      tile.planes[slot] = pixels.data;
      tile.rowBytes = pixels.rowStep;
    }
  }
  // Nothing reaches the encoder before this line, so after a false answer the whole band can still
  // be written from a copy.
  encoder_.WriteBand(tiles, band.Height());
  return true;
}

void TJPEGOutputStream::WriteFromCopy(const ChannelSet& channels, const LongRect& band) {
  const TJPEGBand copy(band.Size(), components_);
  for (int slot = 0; slot < components_; ++slot)
    LoadPlaneFromPixelBuffer(*channels[slot], band, copy.PlaneOf(slot));
  const auto tile = copy.As<jpeg::ConstTile>();
  encoder_.WriteBand({&tile, 1}, band.Height());
}
