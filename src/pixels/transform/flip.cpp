/*
 * Copies an image in any of its eight orientations by walking the destination tile by tile. Each
 * piece is mapped back to the source area it comes from, and that area is loaded through a turned
 * view of the destination's memory, so the pixels are put in place as they are read.
 */
#include "pixels/transform/flip.h"

#include "core/failure.h"
#include "pixels/flat_buffer.h"
#include "pixels/tile_iterator.h"
#include "pixels/tile_lock.h"

namespace {

// `piece` lies on one tile of the destination, and `area` is where it comes from.
void CopyPiece(const TPixelBuffer& source, const LongRect& area, TPixelBuffer& destination,
               const LongRect& piece, Flips flips) {
  if (const auto value = source.GetFillValue(area)) return destination.FillRect(piece, *value);

  // The views step by whole bytes, so one-bit pixels pass through a block with a byte for each.
  if (source.Depth() == 1) {
    const TFlatPixelBuffer bytes(piece);
    LoadPlaneFromPixelBuffer(source, area, flips.Inverse().View(bytes.Pixels(), piece.Size()));
    StorePlaneInPixelBuffer(destination, piece, bytes.Pixels());
  } else {
    const TTileWriteLock tile = TTileWriteLock::Replacing(destination, piece);
    LoadPlaneFromPixelBuffer(source, area, flips.Inverse().View(tile.Pixels(), piece.Size()));
  }
}

}  // namespace

LongRect MapFlippedRect(const LongRect& rect, const LongRect& from, const LongRect& to, Flips flips) {
  // Flipping swaps the roles of the two edges: in a width of 10, columns 2 to 5 land at 10 - 5 = 5
  // and end at 8.
  const LongPoint corner{flips.vertical ? from.bottom - rect.bottom : rect.top - from.top,
                         flips.horizontal ? from.right - rect.right : rect.left - from.left};
  return LongRect::At(to.TopLeft() + flips.SizeAfter(corner), flips.SizeAfter(rect.Size()));
}

void CopyFlippedTransposed(const TPixelBuffer& source, TPixelBuffer& destination, Flips flips) {
  if (source.Depth() != destination.Depth()) FailProgramError();
  const LongRect target = MapFlippedRect(source.Bounds(), source.Bounds(), destination.Bounds(), flips);
  if (flips == Flips{}) {
    const LongPoint offset = target.TopLeft() - source.Bounds().TopLeft();
    return source.CopyOffsetTo(offset, destination, target, {.progress = Progress::kShown});
  }
  ForEachPieceInParallel(TTileIterator(destination, target), Progress::kShown, [&](const LongRect& piece) {
    const LongRect area = MapFlippedRect(piece, target, source.Bounds(), flips.Inverse());
    CopyPiece(source, area, destination, piece, flips);
  });
}
