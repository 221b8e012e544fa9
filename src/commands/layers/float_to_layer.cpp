/*
 * Turns a floating image, or a copy of the selected pixels, into a layer, and moves a floating
 * image from one layer to another. The commands that make a layer build it in Prepare with
 * LayerOfFloating, then chain one command that removes the floating image or the selection and one
 * that adds the layer. The commands that lift off or move the floating image exchange the
 * document's state with their own members, so a second Do puts back what the first one took.
 */
#include "commands/layers/float_to_layer.h"

#include <algorithm>
#include <utility>

#include "commands/layers/layer_commands.h"
#include "commands/layers/layer_rules.h"
#include "commands/selection/selection_commands.h"
#include "core/failure.h"
#include "document/image/image_document.h"
#include "document/image/new_layers.h"
#include "document/view/image_view.h"
#include "foundation/progress/progress.h"

namespace {

constexpr int kDuplicateStep = 20;

bool ColorsFloat(const TImageDocument& document) {
  return document.Selection().FloatingHasAllChannels(CompositeMaskForMode(document.Mode()));
}

// The dereference relies on ColorsFloat being false when nothing floats. A queued command can meet
// that case if one ahead of it has removed the floating image.
const TFloatingImage& RequireFloatingColors(const TImageDocument& document) {
  if (!ColorsFloat(document)) RaiseFailure(kErrSilent);
  return *document.Selection().GetFloatingImage();
}

LayerRef LayerOfFloating(const TImageDocument& document, const TFloatingImage& floating,
                         const LayerInfo& info) {
  // Pixels beyond the shape mask would be invisible in the layer, so the area is cut down to the
  // part both share. It may still reach beyond the canvas, but must overlap it.
  const LongRect area = floating.shapeMask
                            ? IntersectLongRects(floating.Bounds(), floating.shapeMask->Bounds())
                            : floating.Bounds();
  if (!area.Overlaps(document.GetBounds())) RaiseFailure(kErrFloatingOutside);

  AlternateSet pixels;
  for (const int slot : SlotsInMask(CompositeMaskForMode(document.Mode()))) {
    pixels.channels[slot] = floating.channels[slot]->CloneRect(area);
  }
  const PixelBufferRef coverage = floating.Coverage();
  // Without a coverage the whole area is opaque, 255 in every pixel.
  pixels.channels[kTransparencySlot] =
      coverage ? coverage->CloneRect(area) : NewConstantPixelBuffer(area, 8, 255);

  const LayerRef layer =
      NewLayerForDocument(document, info, {.mask = static_cast<bool>(floating.secondMask)});
  layer->ExchangeWithAlternate(pixels, document.Mode());
  // If the area lies wholly on the canvas, there is nothing outside it to keep in the alternate
  // set.
  if (document.GetBounds().ContainsRect(area)) layer->alternate = {};
  // The flag and the inverted copy go together: the one makes up for the other, and setting just
  // one would swap the hidden and the visible parts.
  if (floating.secondMask) {
    // Either way the mask is 255 beyond the selection that it was made from.
    layer->maskInverted = !floating.pastedBehind;
    layer->maskLinked = false;
    floating.secondMask->CopyAllTo(*layer->mask,
                                   {.invert = layer->maskInverted ? Invert::kYes : Invert::kNo});
  }
  return layer;
}

// Both members start out null, so the first Do leaves nothing floating and nothing selected, and
// keeps what was there.
class TLiftOffCommand : public TImageCommand {
public:
  explicit TLiftOffCommand(TImageDocument& document) : TImageCommand(kCmdClear, document) {}

private:
  void Do() override {
    TSelection& selection = Document().Selection();
    selection.SwapFloating(otherFloating_);
    // The exchange gives the kept mask to the selection and stores the present one in its place,
    // in one step.
    selection.SetSelection(std::exchange(otherMask_, selection.Mask()));
  }

  FloatingImageRef otherFloating_;
  PixelBufferRef otherMask_;
};

class TFloatToLayerCommand : public TImageCommand {
public:
  TFloatToLayerCommand(CommandNumber number, TImageView& view, const FloatLayerSettings& settings)
      : TImageCommand(number, view), settings_(settings) {}

private:
  void Prepare() override {
    if (!View()) RaiseFailure(kErrSilent);
    const TProgressTask task(Number());
    const TFloatingImage& floating = RequireFloatingColors(Document());
    // The layer has to be built before the chained commands, since it reads the floating image
    // that the first of them takes off.
    const LayerRef layer = LayerOfFloating(Document(), floating, settings_.info);
    // An image that floats behind goes below the target, unless a mode other than normal was
    // chosen for the layer. With target 2 the new layer gets index 2 and pushes the target up to
    // 3; otherwise it gets 3.
    const bool goesBelow =
        floating.blend.mode == BlendMode::kBehind && settings_.info.blendMode == BlendMode::kNormal;
    const int index = Document().ImageData()->GetTargetLayer() + (goesBelow ? 0 : 1);
    ChainCommand(NewRemoveFloatingCommand(Document()));
    ChainCommand(NewAddLayerCommandWithLayer(*View(), layer, {settings_.grouping, index}));
  }

  FloatLayerSettings settings_;
};

// Treats a copy of the target layer's pixels as a floating image, so that LayerOfFloating can
// serve here too.
class TDuplicateToLayerCommand : public TImageCommand {
public:
  explicit TDuplicateToLayerCommand(TImageView& view) : TImageCommand(kCmdDuplicate, view) {}

private:
  void Prepare() override {
    if (!View()) RaiseFailure(kErrSilent);
    const TProgressTask task(Number());
    const TImageData& image = *Document().ImageData();
    const LayerRef layer = LayerOfFloating(Document(), *ShiftedCopy(), {.name = MakeDefaultLayerName(image)});
    ChainCommand(NewDropSelectionCommand(Document()));
    ChainCommand(NewAddLayerCommandWithLayer(*View(), layer, {.index = image.GetTargetLayer() + 1}));
  }

  FloatingImageRef ShiftedCopy() const {
    ChannelSet channels = Document().GetChannels();
    channels.KeepMasked(CompositeMaskForMode(Document().Mode()) | ChannelMaskBit(kTransparencySlot));
    // Cloned, so that the shift below moves the copy and not the document's own channels.
    const auto copy = MakeCounted<TFloatingImage>(channels.Clone());
    const SelectedArea area = Document().Selection().GetClippedSelection();
    // With nothing selected there is no shape mask, and the whole layer is copied.
    if (!area.rect.IsEmpty()) copy->shapeMask = area.mask;
    // Something of it stays on the canvas.
    const LongPoint room = Document().GetBounds().Size() - area.rect.TopLeft() - LongPoint{1, 1};
    // At most 20 pixels each way. On a canvas 100 high, a selection that starts at row 95 has room
    // for 100 - 95 - 1 = 4, so its first row lands on row 99, the last one.
    copy->OffsetBy({std::min(kDuplicateStep, room.v), std::min(kDuplicateStep, room.h)});
    return copy;
  }
};

// The members hold the other side of the exchange: first the destination and the image to float
// there, after Do the old target and the image as it was.
class TMoveFloatToLayerCommand : public TImageCommand {
public:
  TMoveFloatToLayerCommand(TImageView& view, int index)
      : TImageCommand(kCmdReorderLayers, view), otherTarget_(index) {}

private:
  void Prepare() override {
    const LayerRef layer = Document().ImageData()->GetLayerRef(otherTarget_);
    if (!layer) RaiseFailure(kErrSilent);
    // A clone, so that a changed blend mode doesn't reach the original, which a second Do brings
    // back.
    other_ = RequireFloatingColors(Document()).Clone();
    // Over a layer without transparency such a mode has nothing to work on, so the image floats as
    // normal there.
    if (BlendModeNeedsTransparency(other_->blend.mode) && !layer->HasTransparency()) {
      other_->blend.mode = BlendMode::kNormal;
    }
    layer_ = layer;
  }

  void Do() override {
    TImageData& image = *Document().ImageData();
    TSelection& selection = Document().Selection();
    const int target = image.GetTargetLayer();
    FloatingImageRef lifted;
    // The image comes off the old target before the target changes, and goes on the new one
    // afterwards.
    selection.SwapFloating(lifted);
    image.SetTargetLayer(otherTarget_);
    // If it can't float over the new layer, the old target and the lifted image are put back, in
    // that order, before the failure goes on.
    if (const auto failure = Protect([&] { selection.SwapFloating(other_); })) {
      image.SetTargetLayer(target);
      selection.SwapFloating(lifted);
      throw *failure;
    }
    other_ = lifted;
    otherTarget_ = target;
    std::swap(layer_->alternate, otherAlternate_);
    Document().RefreshLayerDisplays();
  }

  int otherTarget_;
  FloatingImageRef other_;
  LayerRef layer_;  // that it goes to, whose alternate set then no longer holds
  AlternateSet otherAlternate_;
};

}  // namespace

FloatLayerSettings ProposeLayerForFloating(const TImageDocument& document) {
  const TImageData& image = *document.ImageData();
  const FloatBlendInfo& blend = RequireFloatingColors(document).blend;
  const int target = image.GetTargetLayer();
  // An image that keeps to the opaque part of its target becomes a layer grouped with the one
  // below, which limits it likewise. So does one over a layer that keeps its transparency or
  // belongs to a group, unless that is a background.
  const bool isClipped =
      (blend.preserveTransparency && BlendModeMayPreserveTransparency(blend.mode)) ||
      (!image.IsLayerOpaque(target) &&
       (image.TargetKeepsTransparency() || image.IsLayerGrouped(target) || image.IsLayerGrouped(target + 1)));
  // A blend mode that the layer menu doesn't offer becomes normal.
  const bool isLayerMode =
      BlendModeMenuIndex(blend.mode, GetBlendModeList(BlendModeMenu::kLayer)).has_value();
  return {{MakeDefaultLayerName(image), isLayerMode ? blend.mode : BlendMode::kNormal, blend.opacity,
           blend.ranges},
          isClipped ? Grouping::kWithLayerBelow : Grouping::kAlone};
}

std::unique_ptr<TImageCommand> NewFloatToLayerCommand(TImageView& view, const FloatLayerSettings& settings) {
  return std::make_unique<TFloatToLayerCommand>(kCmdNewLayer, view, settings);
}

std::unique_ptr<TImageCommand> NewRemoveFloatingCommand(TImageDocument& document) {
  return std::make_unique<TLiftOffCommand>(document);
}

std::unique_ptr<TImageCommand> NewMoveFloatToLayerCommand(TImageView& view, int index) {
  return std::make_unique<TMoveFloatToLayerCommand>(view, index);
}

std::unique_ptr<TImageCommand> NewDuplicateToLayerCommand(TImageView& view) {
  // This is decided when the command is made. If the floating image has gone by the time it runs,
  // RequireFloatingColors stops it.
  if (!ColorsFloat(view.Document())) return std::make_unique<TDuplicateToLayerCommand>(view);
  return std::make_unique<TFloatToLayerCommand>(kCmdDuplicate, view,
                                                ProposeLayerForFloating(view.Document()));
}
