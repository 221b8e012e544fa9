/*
 * Holds the two steps that painters share: cutting a tile's part out of a dab, and laying a source
 * on the live channels through coverage and selection.
 */
#include "paint/strokes/painter.h"

#include "compositing/compositor.h"
#include "pixels/tile_iterator.h"

rows::DabBlock Dab::BlockAt(const LongRect& part) const {
  // `part` must lie inside the tip's rectangle, or the planes would be read outside their pixels.
  const LongPoint offset = part.TopLeft() - tip.rect.TopLeft();
  return {part.Size(), tip.coverage.From(offset), noise.From(offset)};
}

void StrokeCanvas::Composite(const ChannelSet& source, BlendMode blend, const LongRect& part,
                             const TPixelBuffer* coverage,
                             const std::function<void(TAreaMask&)>& shape) const {
  std::vector<const TPixelBuffer*> involved = source.PresentBuffers();
  for (const TPixelBuffer* channel : live.PresentBuffers()) involved.push_back(channel);
  involved.insert(involved.end(), {coverage, selection.Get()});

  // Each area stays on a single tile of every buffer involved, even where their tiles differ.
  for (const LongRect& area : TTileIterator(involved, part)) {
    TAreaMask mask(area);
    if (shape) shape(mask);
    mask.MultiplyByChannel(coverage);
    mask.MultiplyByChannel(selection.Get());
    // Has to come last: a multiplication after it would bring partial values back into the
    // scattered mask.
    if (blend == BlendMode::kDissolve) mask.Dissolve();
    CompositeChannels(source, live, {blend, mode}, mask);
  }
}
