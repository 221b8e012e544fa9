/*
 * Turns a document's selection into 8-bit masks and combines such masks. In them 0 is not selected
 * and 255 is fully selected, unless the channel they are combined with says the opposite. Cutting
 * to the image or to the content gives null, not an empty buffer, when nothing is left.
 */
#include "commands/selection/selection_masks.h"

#include "document/image/image_document.h"
#include "pixels/flat_buffer.h"
#include "pixels/masks/mask_arithmetic.h"
#include "pixels/rows/scratch_plane.h"
#include "pixels/tile_iterator.h"

PixelBufferRef ClippedSelectionMask(const TImageDocument& document) {
  const SelectedArea area = document.Selection().GetClippedSelection();
  if (area.rect.IsEmpty()) return nullptr;
  if (area.isSolid) return NewConstantPixelBuffer(area.rect, 8, 255);
  // If the selection's own buffer already fits, that very buffer is handed out, which is why the
  // result must not be written to.
  return area.mask->Bounds() == area.rect ? area.mask : area.mask->CloneRect(area.rect);
}

PixelBufferRef SelectionOverImage(const TImageDocument& document) {
  PixelBufferRef whole = NewConstantPixelBuffer(document.GetBounds(), 8, 0);
  if (const PixelBufferRef mask = ClippedSelectionMask(document)) mask->CopyAllTo(*whole);
  return whole;
}

PixelBufferRef RenderMaskSource(const TMaskSource& source, const LongRect& rect) {
  PixelBufferRef mask = NewPixelBuffer(rect);
  source.RenderInto(*mask);
  return mask;
}

void CombineSelectionMasks(const TPixelBuffer* existing, TPixelBuffer& incoming, SelectionMode mode,
                           ChannelIndicates indicates) {
  const bool isInverse = indicates == ChannelIndicates::kSelectedAreas;
  if (!existing || mode == SelectionMode::kNew) {
    if (isInverse) incoming.InvertAll();
    return;
  }
  // A union is what neither of the two leaves out.
  const bool invertsExisting = (mode == SelectionMode::kAdd) != isInverse;
  // To add 255 to an existing 100, 155 is multiplied by 0, and the 0 is turned back into 255.
  // Subtracting multiplies by what `incoming` leaves out. An inverse channel already holds what it
  // leaves out, so its flags are the other way round.
  MultiplyChannels(
      *existing, incoming, incoming, incoming.Bounds(),
      {.first = invertsExisting, .second = mode != SelectionMode::kIntersect, .result = invertsExisting});
}

PixelBufferRef NormalizeMaskChannel(const PixelBufferRef& mask) {
  const LongRect content = mask ? mask->GetContentBounds(0) : LongRect{};
  if (content.IsEmpty()) return nullptr;
  // This second search finds pixels that differ from 255.
  if (mask->GetContentBoundsInRect(content, 255).IsEmpty()) return NewConstantPixelBuffer(content, 8, 255);
  return content == mask->Bounds() ? mask : mask->CloneRect(content);
}

void ChangeMaskBy(TPixelBuffer& mask, const TPixelBuffer& other,
                  void (*routine)(Plane, ConstPlane, LongPoint)) {
  ForEachPieceInParallel(TTileIterator(mask, other.Bounds()), Progress::kShown, [&](const LongRect& piece) {
    // Pieces run in parallel, so these planes belong to one piece. The routine sees no pixels
    // beyond it, and must not rely on shared state.
    const ScratchPlane changed(piece.Size());
    const ScratchPlane operand(piece.Size());
    LoadPlaneFromPixelBuffer(mask, piece, changed.Samples());
    LoadPlaneFromPixelBuffer(other, piece, operand.Samples());
    routine(changed.Samples(), operand.Samples(), piece.Size());
    StorePlaneInPixelBuffer(mask, piece, changed.Samples());
  });
}
