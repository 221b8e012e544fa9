#include "document/image/merging.h"

#include "compositing/compositor.h"
#include "document/image/image_data.h"

namespace {

void CompositeLayer(const TImageData& image, const TLayer& layer, const ChannelSet& pixels,
                    const ChannelSet& destination) {
  if (!layer.visible) return;
  CompositeOptions options{.opacity = layer.info.opacity};
  if (layer.HasActiveMask()) options.masks.push_back({layer.mask.Get()});
  const Blending blending{layer.info.blendMode, image.Layout().mode, image.CountLayerColorChannels()};
  CompositeRect(pixels, destination, image.Bounds(), blending, options);
}

// The layers that are grouped with it change its colours, and so show only where it does.
ChannelSet PixelsOfGroup(const TImageData& image, int base) {
  ChannelSet group = image.GetLayerRef(base)->channels.Clone();
  ChannelSet colors = group;
  colors[kTransparencySlot] = nullptr;
  for (int index = base + 1; image.IsLayerGrouped(index); ++index) {
    const TLayer& layer = *image.GetLayerRef(index);
    CompositeLayer(image, layer, layer.channels, colors);
  }
  return group;
}

}  // namespace

ChannelSet MergeLayers(const TImageData& image) {
  ChannelSet merged;
  for (int slot = 0; slot < image.CountLayerColorChannels(); ++slot) {
    merged[slot] = NewConstantPixelBuffer(image.Bounds(), 8, WhiteInChannel(image.Layout().mode, slot));
  }
  merged[kTransparencySlot] = NewConstantPixelBuffer(image.Bounds(), 8, 0);

  for (int index = 0; index < image.CountLayers(); ++index) {
    if (index > 0 && image.IsLayerGrouped(index)) continue;
    CompositeLayer(image, *image.GetLayerRef(index), PixelsOfGroup(image, index), merged);
  }
  return merged;
}
