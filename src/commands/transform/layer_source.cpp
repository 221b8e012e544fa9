/*
 * Draws a layer anew from a kept source, so that repeated reshaping does not add up losses.
 * ReshapedSource finds the source and the corners it goes to, and ShowSource draws it there and
 * stores it with the layer for the next time. What the layer shows at present becomes the source
 * only if there is none that can follow.
 */
#include "commands/transform/layer_source.h"

#include <algorithm>
#include <utility>

#include "commands/transform/pixel_mapping.h"

namespace {

// Null channels if nothing of them shows.
ChannelSet PixelsOnCorners(const LayerSource& source, ImageMode mode) {
  // Corners that no longer form a convex quad once rounded count as showing nothing.
  if (!IsQuadConvex(RoundQuad(source.corners))) return {};
  const LongRect& bounds = source.channels.Bounds();
  ChannelMapper mapper(mode, bounds, MappingOntoQuad(bounds, source.corners), source.channels.CountPresent());
  // A copy, since the transparency is taken out of it while the source has to stay whole.
  ChannelSet channels = source.channels;
  const PixelBufferRef transparency = std::exchange(channels[kTransparencySlot], nullptr);
  const PixelBufferRef mapped = mapper.MapMask(transparency, 0);
  if (!mapped) return {};
  // Transparency is mapped before the colours because its bounds limit the area they are drawn in.
  channels = mapper.MapChannels(channels, transparency, mapped->Bounds());
  channels[kTransparencySlot] = mapped;
  return channels;
}

ChannelSet BlankPixels(const TLayer& layer) {
  ChannelSet channels;
  for (const int slot : SlotsInMask(layer.channels.PresenceMask())) {
    channels[slot] = NewConstantPixelBuffer(layer.channels.Bounds(), 8, slot == kTransparencySlot ? 0 : 255);
  }
  return channels;
}

// An upright picture fills whole pixels. To go by those keeps its edges where the user puts them, however
// much it grows.
RealQuad CornersAsShown(const RealQuad& corners) {
  // Edges at 10.4 and 49.7 become 10 and 50. A slanted quad has a corner that is not a corner of
  // its box, and keeps its exact position.
  const Quad rounded = RoundQuad(corners);
  const LongRect bounds = QuadBounds(rounded);
  const bool isUpright = std::ranges::all_of(rounded, [&](LongPoint corner) {
    return (corner.v == bounds.top || corner.v == bounds.bottom) &&
           (corner.h == bounds.left || corner.h == bounds.right);
  });
  return isUpright ? ToRealQuad(rounded) : corners;
}

}  // namespace

std::optional<RealQuad> CornersOfSource(const LayerSource& source, const LongRect& layerBounds,
                                        const RealQuad& corners) {
  const auto moved = QuadTakenAlong(source.corners, layerBounds, corners);
  return moved && CanQuadHoldPixels(*moved) ? moved : std::nullopt;
}

LayerSource ReshapedSource(const TLayer& layer, const RealQuad& corners) {
  if (const auto& source = layer.alternate.source) {
    if (const auto moved = CornersOfSource(*source, layer.GetBounds(), corners))
      return {source->channels, *moved};
  }
  return {layer.alternate.channels, corners};
}

void ShowSource(TLayer& layer, const LayerSource& source, ImageMode mode) {
  AlternateSet shown = {
      PixelsOnCorners(source, mode), layer.alternate.mask,
      std::make_shared<const LayerSource>(LayerSource{source.channels, CornersAsShown(source.corners)})};
  // The source is stored even when nothing of it shows, so a later reshaping can bring the picture
  // back.
  if (!shown.channels[0]) shown.channels = BlankPixels(layer);
  // The former pixels end up in `shown` and go with it, so undoing needs a copy made beforehand.
  layer.ExchangeWithAlternate(shown, mode);
}
