/*
 * Gives the target's pixels a shadow by adding two layers, one in plain foreground colour and one
 * with the pixels themselves. The constructor takes both while the selection still exists, then
 * chains the commands that drop it and, if everything was selected, enlarge the canvas. Rearrange
 * puts the layers into the stack, moved along with the photo on its larger canvas.
 */
#include "commands/clipboard/drop_shadow.h"

#include <cstdlib>

#include "codes/commands/clipboard.h"
#include "commands/canvas/resize_commands.h"
#include "commands/clipboard/clipboard_image.h"
#include "commands/layers/layer_commands.h"
#include "commands/layers/layer_rules.h"
#include "commands/layers/layer_stack_command.h"
#include "commands/selection/selection_commands.h"
#include "document/image/channel_values.h"
#include "document/image/new_layers.h"
#include "document/view/image_view.h"
#include "foundation/resources/resources.h"
#include "pixels/masks/mask_arithmetic.h"

namespace {

// The photo is held at the side the shadow moves away from: an offset upwards (v below 0) anchors
// it at the bottom, so the new rows appear above. Zero counts as down or right.
Anchor AnchorAwayFrom(LongPoint offset) {
  if (offset.v < 0) return offset.h < 0 ? Anchor::kBottomRight : Anchor::kBottomLeft;
  return offset.h < 0 ? Anchor::kTopRight : Anchor::kTopLeft;
}

ChannelSet ShadowPixels(const TImageDocument& document, const CopySource& source, uint8_t opacity) {
  const LongRect& rect = source.mask->Bounds();
  const ChannelMask colors = source.channels.PresenceMask();
  const ColorSpec color = GetPaintColor(PaintColor::kForeground);
  ChannelSet pixels;
  for (const int slot : SlotsInMask(colors))
    pixels[slot] = NewConstantPixelBuffer(rect, 8, ColorChannelValue(document, color, colors, slot));
  // `shade` and the transparency slot are one buffer, so the product lands in `pixels`. At an
  // opacity of 128, a fully covered pixel gets 128 and an uncovered one 0.
  const PixelBufferRef shade = pixels[kTransparencySlot] = NewConstantPixelBuffer(rect, 8, opacity);
  MultiplyChannels(*shade, *source.mask, *shade, rect);
  return pixels;
}

class TDropShadowCommand : public TLayerStackCommand {
public:
  TDropShadowCommand(TImageView& view, LongPoint offset, uint8_t opacity)
      : TLayerStackCommand(kCmdDropShadow, view, Channels::kEditColors), offset_(offset) {
    const CopySource source = CollectCopySource(Document(), view.TargetChannels());
    object_ = source.AsLayerPixels();
    shadow_ = ShadowPixels(Document(), source, opacity);
    const bool grows = Document().Selection().SelectsEverything();
    ChainCommand(NewDropSelectionCommand(Document()));
    if (!grows) return;
    // For an offset of 10 down and 6 to the left, the canvas grows by 20 rows and 12 columns, with
    // the photo at its top right. `shift_` is then 0 down and 12 to the right, which puts the
    // shadow at 10 and 6.
    const LongPoint growth = {2 * std::abs(offset.v), 2 * std::abs(offset.h)};
    ChainCommand(
        NewCanvasSizeCommand(Document(), Document().GetBounds().Size() + growth, AnchorAwayFrom(offset)));
    shift_ = {offset.v < 0 ? growth.v : 0, offset.h < 0 ? growth.h : 0};
  }

private:
  void Rearrange(LayerStack& stack) override {
    MakeLayered(stack);
    // Both layers must fit, so a stack with room for just one more fails here before anything is
    // inserted.
    if (std::ssize(stack.layers) + 2 > kMaxLayerCount) RaiseFailure(kErrTooManyLayers);
    const AddLayerRequest above = ProposeLayerAboveTarget(Document());
    // The shadow takes the proposed index and the object the next one, which places it above the
    // shadow and makes it the target.
    stack.layers.insert(stack.layers.begin() + *above.index,
                        {{LayerOf(shadow_, kTextShadowLayer, shift_ + offset_), above.grouping},
                         {LayerOf(object_, kTextObjectLayer, shift_), above.grouping}});
    stack.target = *above.index + 1;
  }

  LayerRef LayerOf(const ChannelSet& pixels, ListItem name, LongPoint offset) const {
    TLayer layer;
    layer.channels = pixels;
    layer.info.name = GetIndexedString(name);
    return CopyForDocument(layer, Document(), {offset});
  }

  LongPoint offset_;
  LongPoint shift_;  // of the photo on its grown canvas
  ChannelSet object_;
  ChannelSet shadow_;
};

}  // namespace

std::unique_ptr<TImageCommand> NewDropShadowCommand(TImageView& view, LongPoint offset, uint8_t opacity) {
  return std::make_unique<TDropShadowCommand>(view, offset, opacity);
}
