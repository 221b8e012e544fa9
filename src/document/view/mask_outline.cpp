/*
 * Magnifies the part of a mask that is needed into a temporary block of bytes, tile by tile, and
 * then marks the edges in that block.
 */
#include "document/view/mask_outline.h"

#include <vector>

#include "document/view/rows/view_rows.h"
#include "foundation/coordinates.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/rows/display_rows.h"
#include "pixels/tile_iterator.h"
#include "pixels/tile_lock.h"

void DrawMaskOutlineZoomed(BitPlane to, const LongRect& area, const TPixelBuffer& mask,
                           const LongRect& source, MaskInside inside, int magnification) {
  // With the neighbours, and grown to whole pixels of the mask.
  const LongRect unzoomed = UnzoomLongRect(area.InsetByPoint({-1, -1}), magnification);
  const LongRect block = ZoomLongRect(unzoomed, magnification);
  // The bytes start at zero, so whatever no tile fills, beyond the mask or `source`, counts as
  // outside.
  std::vector<uint8_t> bytes(size_t(block.Height()) * block.Width());
  const Plane samples = {bytes.data(), block.Width()};

  for (const LongRect& piece : TTileIterator(mask, IntersectLongRects(unzoomed, source))) {
    const LongRect zoomed = ZoomLongRect(piece, magnification);
    // In a reduction a narrow piece may hold no sampled pixel.
    if (zoomed.IsEmpty()) continue;
    const TTileReadLock lock(mask, UnzoomLongPoint(zoomed.TopLeft(), magnification, Rounding::kDown));
    const Plane place = samples.From(zoomed.TopLeft() - block.TopLeft());
    if (magnification > 0) {
      rows::ZoomByteRows(lock.Pixels(), place, piece.Size(), magnification);
    } else {
      rows::CopyRows(lock.Pixels().Sampled(-magnification), place, zoomed.Size());
    }
  }
  rows::MarkEdges(samples.From(area.TopLeft() - block.TopLeft()), to, area.Size(),
                  inside == MaskInside::kFromHalf ? 128 : 1);
}
