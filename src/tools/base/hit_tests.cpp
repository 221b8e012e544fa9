/*
 * Answers what lies under a point: whether it is selected, and which layer contributes most to the
 * pixel there. Points in a view are first converted to image pixels through its zoom. Coverage is
 * reckoned from 0 to 255 throughout, with 255 as the whole.
 */
#include "tools/base/hit_tests.h"

#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "pixels/rows/arithmetic.h"

namespace {

// Of what shines through the layers above.
uint8_t CoverageAt(const TLayer& layer, LongPoint pixel, uint8_t remaining) {
  uint8_t coverage = rows::Product(layer.info.opacity, remaining);
  if (layer.HasTransparency())
    coverage = rows::Product(coverage, layer.channels[kTransparencySlot]->GetPixel(pixel));
  // Nothing can bring back a coverage of 0, so the mask is not read then.
  if (coverage == 0 || !layer.HasActiveMask()) return coverage;
  const uint8_t mask = layer.mask->GetPixel(pixel);
  return rows::Product(coverage, layer.maskInverted ? rows::Inverse(mask) : mask);
}

}  // namespace

bool PointInSelection(const TImageView& view, LongPoint viewPoint) {
  const TSelection& selection = view.Document().Selection();
  const SelectedArea area = selection.GetClippedSelection();
  const LongPoint pixel = view.GetZoom().ViewToImagePoint(viewPoint);
  // Comes before the mask is touched, which is read only for pixels inside this rectangle.
  if (!area.rect.ContainsPoint(pixel)) return false;
  if (area.isSolid) return true;
  const uint8_t value = area.mask->GetPixel(pixel);
  return value >= 128 || (value > 0 && selection.IsSelectionEmpty());
}

std::optional<int> PickLayerAt(const TImageData& image, LongPoint pixel) {
  if (!image.Bounds().ContainsPoint(pixel)) return std::nullopt;
  std::optional<int> picked;
  uint8_t best = 0;
  uint8_t remaining = 255;
  // Goes from the top down and stops once no lower layer can win, since none can cover more than
  // remains. An upper layer of 128 leaves 127 and wins at once; one of 127 leaves 128, and an
  // opaque layer below beats it.
  for (int index = static_cast<int>(image.Layers().size()) - 1; index >= 0 && best < remaining; --index) {
    const LayerEntry& entry = image.Layers()[index];
    // Grouped entries are neither picked nor taken off what remains for the layers below.
    if (!entry.layer->visible || entry.IsGrouped()) continue;
    const uint8_t coverage = CoverageAt(*entry.layer, pixel, remaining);
    // Being strict, it gives a tie to the upper layer and ignores layers that cover nothing.
    if (coverage > best) {
      picked = index;
      best = coverage;
    }
    remaining = rows::Product(rows::Inverse(coverage), remaining);
  }
  return picked;
}

std::optional<int> PickLayerAt(const TImageView& view, LongPoint viewPoint) {
  return PickLayerAt(*view.Document().ImageData(), view.GetZoom().ViewToImagePoint(viewPoint));
}
