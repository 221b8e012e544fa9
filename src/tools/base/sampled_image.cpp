/*
 * Collects what a colour-based tool needs to see of a document: mode, bounds, channels, colour
 * table and the mask of channels to test. The layers argument chooses between the merged channels
 * and the document's own.
 */
#include "tools/base/sampled_image.h"

#include "commands/convert/convert_channels.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"

SampledImage SampledImageOf(const TImageView& view, SampledLayers layers) {
  const TImageDocument& document = view.Document();
  // With targets 0001 and shown channels 0110 nothing is left in common, and tested falls back to
  // 0110.
  const ChannelMask seenTargets = view.TargetChannels() & view.ShownChannels();
  const IndexedColorTable& table = document.Properties().colorTable;
  SampledImage image = {
      .mode = document.Mode(),
      .bounds = document.GetBounds(),
      .channels = layers == SampledLayers::kMerged ? document.GetMergedChannels() : document.GetChannels(),
      .tested = seenTargets != 0 ? seenTargets : view.ShownChannels(),
      .colorTable = {table.red, table.green, table.blue}};
  // A bitmap is passed on as 8-bit greyscale, and mode and channel have to change together to keep
  // describing the same pixels.
  if (image.mode == ImageMode::kBitmap) {
    image.mode = ImageMode::kGreyscale;
    image.channels[0] = ChannelAtDepth(*image.channels[0], 8);
  }
  return image;
}
