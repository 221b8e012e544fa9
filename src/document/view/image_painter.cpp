/*
 * Paints a region of the magnified image from reduced parts where they fit, and from the document
 * elsewhere. Whatever a part has painted is taken out of the region, so earlier parts win and no
 * pixel is painted twice. Both sources go through the same steps: merge the layers where needed,
 * set up the display, composite rectangle by rectangle.
 */
#include "document/view/image_painter.h"

#include <algorithm>
#include <optional>

#include "document/image/image_document.h"
#include "document/view/screen_compositor.h"
#include "foundation/coordinates.h"

namespace {

// At which an image that is reduced already looks as the document does at `magnification`.
std::optional<int> MagnificationOfPart(int magnification, int reduction) {
  // Positive values enlarge and negative ones reduce. For a part reduced by 4, 2 becomes 8 and -8
  // becomes -2; for one reduced by 8, -4 becomes 2. At -6 a reduction by 4 fits neither way, and
  // the part cannot be used.
  if (magnification > 0) return magnification * reduction;
  if (reduction % magnification == 0) return reduction / -magnification;
  if (magnification % reduction == 0) return magnification / reduction;
  return std::nullopt;
}

// The pixels of the magnified image that show nothing but the part.
Region MagnifiedInward(const ImagePart& part, const LongRect& bounds, int magnification) {
  const Region covered = part.area & ZoomLongRect(part.image->Bounds(), part.reduction);
  std::vector<LongRect> others = (Region(bounds) - covered).Rects();
  for (LongRect& rect : others) {
    // Rounded outward, so a screen pixel that takes even a fraction from outside the part is left
    // to another source. At -4, 10 to 20 becomes 2 to 5.
    rect = LongRect::FromPoints(ZoomLongPoint(rect.TopLeft(), magnification, Rounding::kDown),
                                ZoomLongPoint(rect.BottomRight(), magnification, Rounding::kUp));
  }
  return Region(ZoomLongRect(bounds, magnification)) - Region(others);
}

// With the colours merged wherever `area`, a part of the magnified image, needs them.
DisplaySetup SetupFor(const ShownImage& shown, const TImageData& image, int magnification, const Region& area,
                      ReducedLayers& reduced) {
  ChannelSet channels = image.GetChannels();
  const bool showsLayers = shown.channels & image.LayerChannelMask();
  // Layers are merged at the screen's size only when the view reduces; otherwise they are merged
  // at full size below.
  const bool reduces =
      showsLayers && magnification < 0 && (image.NeedsMerge() || image.AllVisibleLayersTransparent());
  if (reduces) {
    const ChannelSet merged = reduced.Merge(image, -magnification, area);
    // Alpha channels are not replaced and keep their full size, which is why `colorsAreReduced`
    // speaks of the colours and transparency alone.
    for (const int slot : SlotsInMask(image.LayerChannelMask() | ChannelMaskBit(kTransparencySlot))) {
      channels[slot] = merged[slot];
    }
  } else if (showsLayers) {
    // The set from the last call is used for the whole area, so it must also hold what the earlier
    // calls merged.
    for (const LongRect& rect : area.Rects())
      channels = image.GetMergedChannels(UnzoomLongRect(rect, magnification));
  }
  DisplaySetup setup = SetupDisplay(shown.document, channels, image.Bounds(), shown.channels);
  setup.colorsAreReduced = reduces;
  return setup;
}

}  // namespace

void ImagePainter::Paint(const ShownImage& shown, Region area, platform::Image& to, LongPoint corner) {
  const auto paint = [&](const TImageData& image, int magnification, const Region& where,
                         ReducedLayers& reduced) {
    if (where.IsEmpty()) return;
    const DisplaySetup setup = SetupFor(shown, image, magnification, where, reduced);
    for (const LongRect& rect : where.Rects()) {
      // `corner` is the point of the magnified image that lies at the top left of `to`.
      const LongPoint place = rect.TopLeft() - corner;
      CompositeForScreen(setup, magnification, rect, {to.Row(place.v) + place.h, to.DeviceSize().h});
    }
  };

  // Matched to the parts by index and kept between calls.
  reducedParts_.resize(shown.parts.size());
  for (size_t index = 0; index < shown.parts.size(); ++index) {
    const ImagePart& part = shown.parts[index];
    const std::optional<int> magnification = MagnificationOfPart(shown.magnification, part.reduction);
    // Its area stays in `area`, for later parts or the document.
    if (!magnification) continue;
    const Region where = area & MagnifiedInward(part, shown.document.GetBounds(), shown.magnification);
    paint(*part.image, *magnification, where, reducedParts_[index]);
    area -= where;
  }
  paint(*shown.document.ImageData(), shown.magnification, area, reducedDocument_);
}
