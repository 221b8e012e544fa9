/*
 * Makes empty layers for a document, copies layers from one document to another, and hides the
 * prompts in empty places. CopyForDocument starts from an empty layer made for the target, lays
 * the moved and converted content on it, and keeps the whole content as alternates where the
 * canvas cuts it off.
 */
#include "document/image/new_layers.h"

#include <algorithm>

#include "core/failure.h"
#include "document/image/image_document.h"
#include "pixels/masks/mask_arithmetic.h"

namespace {

PixelBufferRef MovedCopy(const TPixelBuffer& channel, const LongRect& rect, LongPoint offset) {
  PixelBufferRef copy = channel.CloneRect(rect);
  copy->OffsetBy(offset);
  return copy;
}

// The colours that the target takes and a transparency, over the layer's content at its new place.
ChannelSet MovedContent(const TLayer& layer, const LayerCopyOptions& options) {
  const LongRect bounds = layer.GetBounds();
  if (bounds.IsEmpty()) return {};
  ChannelSet content = layer.GetFullPixels().channels;
  for (const int slot : SlotsInMask(content.PresenceMask())) {
    content[slot] = MovedCopy(*content[slot], bounds, options.offset);
  }
  // The converter is to see colours alone, so the transparency is taken out before it runs and put
  // back after it.
  const PixelBufferRef transparency = std::exchange(content[kTransparencySlot], nullptr);
  if (options.convert) content = options.convert(content);
  // A layer without transparency counts as opaque over its content, so the canvas around a moved
  // copy stays transparent.
  content[kTransparencySlot] = transparency ? transparency : NewConstantPixelBuffer(content.Bounds(), 8, 255);
  return content;
}

std::shared_ptr<const LayerSource> MovedSource(const TLayer& layer, const LayerCopyOptions& options) {
  if (!layer.alternate.source) return nullptr;
  LayerSource source = layer.alternate.source->MovedBy(options.offset);
  if (options.convert) {
    // Conversion replaces the whole set, so the source's transparency is kept aside and put back,
    // even if it is null.
    const PixelBufferRef transparency = source.channels[kTransparencySlot];
    source.channels = options.convert(source.channels);
    source.channels[kTransparencySlot] = transparency;
  }
  return std::make_shared<const LayerSource>(std::move(source));
}

}  // namespace

LayerRef NewLayerForDocument(const TImageDocument& document, const LayerInfo& info, LayerChannelKinds kinds) {
  const LongRect& bounds = document.GetBounds();
  auto layer = MakeCounted<TLayer>();
  layer->info = info;
  for (const int slot : SlotsInMask(CompositeMaskForMode(document.Mode()))) {
    // The fill depends on the blend mode as well as on the slot.
    layer->channels[slot] =
        NewConstantPixelBuffer(bounds, 8, document.ChannelFillValue(slot, info.blendMode));
  }
  if (kinds.transparency) layer->channels[kTransparencySlot] = NewConstantPixelBuffer(bounds, 8, 0);
  if (kinds.mask) layer->mask = NewConstantPixelBuffer(bounds, 8, 255);
  return layer;
}

LayerRef CopyForDocument(const TLayer& layer, const TImageDocument& target, const LayerCopyOptions& options) {
  const LongRect& canvas = target.GetBounds();
  const LayerRef copy = NewLayerForDocument(
      target, layer.info,
      {.transparency = options.addTransparency || layer.HasTransparency(), .mask = layer.HasMask()});
  copy->Attributes() = layer.Attributes();
  // The setting goes over if the layer had transparency itself, and not on account of one that the
  // copy gains.
  copy->preserveTransparency = layer.preserveTransparency && layer.HasTransparency();

  ChannelSet content = MovedContent(layer, options);
  // Without this the channel sets would differ below, as MovedContent adds a transparency to any
  // content.
  if (!copy->HasTransparency()) content[kTransparencySlot].Clear();
  // Catches a conversion that is missing or gives the wrong channels, before the loop writes into
  // slots that the copy may not have.
  if (content[0] && content.PresenceMask() != copy->channels.PresenceMask()) FailProgramError();
  for (const int slot : SlotsInMask(content.PresenceMask())) content[slot]->CopyAllTo(*copy->channels[slot]);
  // Content that fits is complete in the copy's own channels. A layer at columns 4 to 34 on a
  // canvas of 10 columns doesn't fit, and is kept whole.
  if (!canvas.ContainsRect(content.Bounds())) copy->alternate.channels = content;
  copy->alternate.source = MovedSource(layer, options);

  // With empty mask bounds the new mask, if there is one, keeps its 255 and hides nothing.
  if (const LongRect bounds = layer.GetMaskBounds(); !bounds.IsEmpty()) {
    const PixelBufferRef mask = MovedCopy(*layer.GetFullPixels().mask, bounds, options.offset);
    mask->CopyAllTo(*copy->mask);
    // Only a linked mask gets an alternate; of another one, the part on the canvas is what
    // remains.
    if (layer.maskLinked && !canvas.ContainsRect(mask->Bounds())) copy->alternate.mask = mask;
  }
  return copy;
}

ColorFill ClassifyColorFill(const TLayer& layer) {
  if (!layer.HasTransparency() || !layer.channels[0]) return ColorFill::kNone;
  const RGB8 caption = layer.placement.captionColor.GetRGB8();
  // Stops at the first missing channel, so a layer with a single colour channel is compared with
  // the caption's first value alone.
  for (int slot = 0; slot < std::ssize(caption) && layer.channels[slot]; ++slot) {
    // Starting from the caption's value makes an even fill of another colour count as kOther.
    std::optional<uint8_t> value = caption[slot];
    if (!HasOneValueWhereCovered(*layer.channels[slot], *layer.channels[kTransparencySlot], value)) {
      return ColorFill::kOther;
    }
  }
  return ColorFill::kCaptionColor;
}

std::unique_ptr<TImageDocument> CopyWithoutPrompts(const TImageDocument& document) {
  const auto showsPrompt = [](const LayerEntry& entry) {
    const TLayer& layer = *entry.layer;
    return layer.visible && layer.HasPlacementRect() && ClassifyColorFill(layer) == ColorFill::kCaptionColor;
  };
  // Spares the duplicate when there is nothing to hide.
  if (std::ranges::none_of(document.ImageData()->Layers(), showsPrompt)) return nullptr;
  auto copy = document.Duplicate(TImageDocument::Duplication::kKeepLayers);
  for (const LayerEntry& entry : copy->ImageData()->Layers()) {
    // The layer stays in the copy and merely doesn't show.
    if (showsPrompt(entry)) entry.layer->visible = false;
  }
  return copy;
}
