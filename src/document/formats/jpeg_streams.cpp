/*
 * Moves pixels between the tiles of channels and the JPEG codec, one band of rows after the other.
 * Reading lets the decoder fill locked tiles directly, unless the image must be turned: then each
 * band is decoded into a buffer and stored from there. Writing hands the tiles themselves to the
 * encoder where their shape allows it, and a copy where it doesn't. Wrapped data is unpacked as a
 * whole before decoding, but packed piece by piece while encoding.
 */
#include "document/formats/jpeg_streams.h"

#include <algorithm>
#include <vector>

#include "foundation/progress/abort.h"
#include "foundation/streams/byte_writer.h"
#include "pixels/parallel.h"
#include "pixels/store/virtual_memory.h"
#include "pixels/tile_iterator.h"
#include "pixels/tile_lock.h"

namespace {

void PollForAbort() {
  CheckForAbort();
}

// The encoder takes rows in multiples that tiles know nothing of. So there is a band inside each row of
// tiles, and a thin one across each seam.
std::vector<LongRect> EncoderBandsOf(const TPixelBuffer& channel) {
  constexpr int kMultiple = jpeg::Encoder::kRowMultiple;
  const LongRect& bounds = channel.Bounds();
  std::vector<LongRect> bands;
  for (int top = bounds.top; top < bounds.bottom; top = bands.back().bottom) {
    const int tileBottom = channel.GetTileRectAt({top, bounds.left}).bottom;
    // At least one multiple, even if it crosses the seam. If tiles were 132 rows high and the
    // multiple 16, the bands would be 0 to 128 inside the first tile, 128 to 144 across the seam,
    // then 144 to 256. Only the last band can be cut short, by the end of the image.
    const int rows = std::max((tileBottom - top) / kMultiple, 1) * kMultiple;
    bands.push_back({top, bounds.left, std::min(top + rows, bounds.bottom), bounds.right});
  }
  return bands;
}

}  // namespace

TJPEGBand::TJPEGBand(LongPoint size, int components)
    : size_(size), components_(components), memory_(int64_t{size.v} * size.h * components) {}

// The components lie one after the other without gaps: in a band of 8 rows and 100 columns,
// component 2 starts at byte 1600.
Plane TJPEGBand::PlaneOf(int component) const {
  return {memory_.Bytes().data() + ptrdiff_t{component} * size_.v * size_.h, size_.h};
}

// Damaged text gives data that is cut short, which the decoder refuses.
TJPEGInputStream::TJPEGInputStream(std::span<const uint8_t> file, JPEGWrapping wrapping)
    : unwrapped_(wrapping == JPEGWrapping::kNone ? std::vector<uint8_t>() : jpeg::DecodeAscii85(file).bytes),
      decoder_(wrapping == JPEGWrapping::kNone ? file : unwrapped_, jpeg::Scale::kFull, PollForAbort) {}

void TJPEGInputStream::ReadImage(const ChannelSet& channels, Flips flips) {
  TVirtualMemory::Current()->ExpectTiles(int64_t{StoredSize().v} * StoredSize().h * Components());
  if (flips == Flips()) {
    ReadIntoTiles(channels);
  } else {
    ReadAndTurn(channels, flips);
  }
}

void TJPEGInputStream::ReadIntoTiles(const ChannelSet& channels) {
  ForEachPieceInOrder(BandsOf(*channels[0]), [&](const LongRect& band) {
    // The locks must last until ReadBand is done, since the tiles only hold bare pointers into the
    // locked pixels.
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
void TJPEGInputStream::ReadAndTurn(const ChannelSet& channels, Flips flips) {
  // When transposed, stored rows become columns: a band 128 wide and 1000 high takes 128 stored
  // rows of 1000 pixels.
  auto bands = BandsOf(*channels[0], 0, flips.transpose ? Orientation::kVertical : Orientation::kHorizontal);
  // Sized before the bands are reversed. The last band may be cut short by the edge of the image,
  // and in front it would give a buffer too small for the others.
  const TJPEGBand stored(flips.SizeAfter(bands.front().Size()), Components());
  const auto tile = stored.As<jpeg::Tile>();

  // The decoder gives its rows in stored order only, so a vertical flip fills the channels from
  // their far end.
  if (flips.vertical) std::ranges::reverse(bands);
  ForEachPieceInOrder(bands, [&](const LongRect& band) {
    const LongPoint storedSize = flips.SizeAfter(band.Size());
    decoder_.ReadBand({&tile, 1}, storedSize.v);
    for (int slot = 0; slot < Components(); ++slot) {
      StorePlaneInPixelBuffer(*channels[slot], band, flips.View(stored.PlaneOf(slot), storedSize));
    }
  });
}

// ascii85_ is declared before encoder_, so it already exists when OpenSink fills it here.
TJPEGOutputStream::TJPEGOutputStream(TByteWriter& writer, const jpeg::JPEGCompressParams& params,
                                     JPEGWrapping wrapping)
    : components_(params.components), encoder_(params, OpenSink(writer, wrapping), PollForAbort) {}

// The wrapped sink holds `this`, so the stream must stay where it was built.
jpeg::ByteSink TJPEGOutputStream::OpenSink(TByteWriter& writer, JPEGWrapping wrapping) {
  const auto toWriter = [&writer](std::span<const uint8_t> bytes) { writer.WriteBytes(bytes); };
  if (wrapping == JPEGWrapping::kNone) return toWriter;
  ascii85_.emplace(toWriter);
  return [this](std::span<const uint8_t> bytes) { ascii85_->Write(bytes); };
}

void TJPEGOutputStream::WriteImage(const ChannelSet& channels) {
  ForEachPieceInOrder(EncoderBandsOf(*channels[0]), [&](const LongRect& band) {
    if (!WriteFromTiles(channels, band)) WriteFromCopy(channels, band);
  });
  // The encoder finishes first, since its last bytes still have to pass through the text encoder.
  encoder_.Finish();
  if (ascii85_) ascii85_->Finish();
}

// False if the tiles are not as the encoder takes them: across a seam, of odd width, or some of them uniform.
bool TJPEGOutputStream::WriteFromTiles(const ChannelSet& channels, const LongRect& band) {
  std::vector<TTileReadLock> locks;
  std::vector<jpeg::ConstTile> tiles;
  for (const LongRect& piece : TTileIterator(channels.PresentBuffers(), band)) {
    if (piece.Height() != band.Height() || (piece.Width() % 2 != 0 && piece.right != band.right))
      return false;
    jpeg::ConstTile& tile = tiles.emplace_back(jpeg::ConstTile{.columns = piece.Width()});
    for (int slot = 0; slot < components_; ++slot) {
      const ConstPlane pixels = locks.emplace_back(*channels[slot], piece.TopLeft()).Pixels();
      // A tile has a single rowBytes for all its components, so they must agree on it.
      if (slot > 0 && pixels.rowStep != tile.rowBytes) return false;
      tile.planes[slot] = pixels.data;
      tile.rowBytes = pixels.rowStep;
    }
  }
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
