/*
 * Makes the layer that stands for a missing photo and draws its prompt. The place, angle and
 * caption are stored in the layer's placement, in points; the mask and the channels are then
 * worked out from them in the document's pixels. Both shapes go through the same steps, from an
 * outline to an 8-bit channel of coverage. The prompt can be drawn again later from the placement
 * alone.
 */
#include "projects/templates/placeholders.h"

#include "document/image/image_document.h"
#include "document/image/image_size.h"
#include "document/image/new_layers.h"
#include "pixels/flat_buffer.h"
#include "text/items/text_layout.h"

namespace {

// In points and from the largest down, since the first that fits is taken.
constexpr int16_t kPromptSizes[] = {24, 18, 14, 12};
// Nearly black, but hardly the colour of anything that the user paints: an empty place is known by it.
constexpr uint8_t kPromptGrey = 7;
// In pixels for both sides together: a place 200 wide takes words narrower than 192.
constexpr int kPromptMargin = 8;
constexpr int kMaskOverlap = 2;

RealPoint MiddleOfPixels(const LongRect& rect) {
  return (ToRealPoint(rect.TopLeft()) + ToRealPoint(rect.BottomRight())) * 0.5;
}

// The bounds are widened by a pixel before they are rounded, so that partly covered pixels at the
// rim are not cut off. What lies beyond the document is dropped, and the rest of the channel stays
// 0.
PixelBufferRef ChannelCoveredBy(const platform::Outline& outline, const LongRect& bounds) {
  PixelBufferRef channel = NewConstantPixelBuffer(bounds, 8, 0);
  const RealRect reach = outline.Bounds().InsetByPoint({-1, -1});
  const LongRect area =
      IntersectLongRects(LongRect::FromPoints(Round(reach.TopLeft()), Round(reach.BottomRight())), bounds);
  // The coverage is a temporary that lives to the end of this statement; a plane kept for longer
  // would point at freed memory.
  if (!area.IsEmpty())
    StorePlaneInPixelBuffer(*channel, area,
                            ConstPlane{platform::CoverageOf(outline, area).data(), area.Width()});
  return channel;
}

// The negative inset makes the rect two pixels larger on each side, which leaves its middle where
// it was. The turned corners are rounded to whole pixels, so an unturned mask has no soft edges.
platform::Outline MaskOutline(const LongRect& place, int rotation) {
  const LongRect rect = place.InsetByPoint({-kMaskOverlap, -kMaskOverlap});
  const auto turned = [&](LongPoint corner) {
    return ToRealPoint(Round(RotateRealPointAbout(ToRealPoint(corner), MiddleOfPixels(rect), rotation)));
  };
  platform::Outline outline;
  outline.MoveTo(turned(rect.TopLeft()));
  outline.LineTo(turned({rect.top, rect.right}));
  outline.LineTo(turned(rect.BottomRight()));
  outline.LineTo(turned({rect.bottom, rect.left}));
  return outline;
}

// The layout is measured in ems and scaled afterwards. At 300 pixels per inch, 24 points make an
// em of 100 pixels: words 5 ems wide need 500, too much for a place of 450, but at 18 points they
// need 375 and fit. If no size fits, the last one stays and the words run over.
platform::Outline PromptOutline(const std::string& prompt, const LongRect& place, Fixed resolution) {
  if (prompt.empty() || place.IsEmpty()) return {};
  const platform::Outline words = LayOutText({.text = prompt, .alignment = TextAlignment::kCenter}).outline;
  double em = 0;
  for (const int size : kPromptSizes) {
    em = size * PointsToPixels(resolution).a;
    if (words.Bounds().Width() * em < place.Width() - kPromptMargin) break;
  }
  // Points are given as v, then h, so this moves the origin of the text half an em down from the
  // middle of the place.
  const RealPoint anchor = MiddleOfPixels(place) + RealPoint{em / 2, 0};
  return words.Mapped([&](RealPoint point) { return point * em + anchor; });
}

}  // namespace

// The placement has to be complete before the prompt is drawn, which reads it. The item's opacity
// is only saved there, because the prompt itself is shown at full opacity.
LayerRef NewPlaceholderLayer(const TImageDocument& document, const TPhotoPlaceholderItem& item) {
  LayerRef layer = NewLayerForDocument(document, {.name = item.layerName});
  layer->placement = {.rect = item.rect,
                      .rotation = item.rotation,
                      .savedOpacity = item.opacity,
                      .captionText = item.prompt,
                      .captionSize = kPromptSizes[0],
                      .captionColor = ColorSpec::FromRGB8(kPromptGrey, kPromptGrey, kPromptGrey)};
  if (item.hasMask) {
    const LongRect place = ConvertPointRectToPixels(item.rect, document);
    layer->mask = ChannelCoveredBy(MaskOutline(place, item.rotation), document.GetBounds());
    layer->maskLinked = false;
  }
  RenderPlaceholderPrompt(*layer, document);
  return layer;
}

// The colour channels are one flat colour throughout, and the shape of the words lies in the
// transparency channel alone. A document with more colour channels than the three of the caption's
// colour repeats the last component.
void RenderPlaceholderPrompt(TLayer& layer, const TImageDocument& document) {
  const LayerPlacement& placement = layer.placement;
  const LongRect& bounds = document.GetBounds();
  const LongRect place = ConvertPointRectToPixels(placement.rect, document);
  const RGB8 color = placement.captionColor.GetRGB8();
  ChannelSet channels;
  for (int slot = 0; slot < document.CountColorChannels(); ++slot)
    channels[slot] = NewConstantPixelBuffer(bounds, 8, slot < std::ssize(color) ? color[slot] : color.back());
  channels[kTransparencySlot] =
      ChannelCoveredBy(PromptOutline(placement.captionText, place, document.Resolution()), bounds);
  layer.channels = channels;
  // Resets the rest of the alternate state and keeps only its mask.
  layer.alternate = {.mask = layer.alternate.mask};
  layer.info.opacity = 255;
}
