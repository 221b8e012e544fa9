/*
 * Makes the commands that add, remove and switch off the mask of a layer. Adding and removing
 * prepare a second set of the affected parts and swap it with the layer's own, so the command
 * holds whichever state the layer is not in, and the same swap serves Do, Undo and Redo. Both
 * chain a command that first deposits what floats and keeps what lies beyond the canvas. Removing
 * can work the mask into the transparency before it goes; the question which of the two to do is
 * asked before the command is made.
 */
#include "commands/layers/layer_masks.h"

#include <utility>

#include "codes/commands/layers.h"
#include "commands/selection/deposit_floating.h"
#include "core/failure.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "foundation/progress/progress.h"
#include "framework/windows/alert.h"
#include "pixels/masks/mask_arithmetic.h"

namespace {

constexpr int kApplyButton = 1;
constexpr int kDiscardButton = 3;

// All of a layer that comes or goes with its mask.
struct MaskedParts {
  // Takes the references and not copies of the pixels, so whoever changes a part must put a new
  // buffer in its place. Writing into the shared one would change the layer as well.
  static MaskedParts Of(const TLayer& layer) {
    return {layer.mask,         layer.channels[kTransparencySlot],
            layer.alternate,    layer.maskLinked,
            layer.maskDisabled, layer.maskInverted};
  }

  // Its own inverse: a second call restores both sides. A part added to this struct must be
  // swapped here too, or Undo would leave it behind.
  void ExchangeWith(TLayer& layer) {
    std::swap(mask, layer.mask);
    std::swap(transparency, layer.channels[kTransparencySlot]);
    std::swap(alternate, layer.alternate);
    std::swap(linked, layer.maskLinked);
    std::swap(disabled, layer.maskDisabled);
    std::swap(inverted, layer.maskInverted);
  }

  PixelBufferRef mask;
  PixelBufferRef transparency;
  AlternateSet alternate;
  bool linked = true;
  bool disabled = false;
  bool inverted = false;
};

class TAddLayerMaskCommand : public TImageCommand {
public:
  TAddLayerMaskCommand(TImageDocument& document, EditAfterwards edit)
      : TImageCommand(kCmdAddLayerMask, document), edit_(edit) {
    ChainCommand(NewLayerCommand(document, OffCanvas::kKeep));
  }

private:
  void Do() override {
    layer_ = Document().ImageData()->GetTargetLayerRef();
    // Checked when the command runs and not when it is made, as the target may have changed in
    // between.
    if (!layer_ || layer_->HasMask()) RaiseFailure(kErrSilent);
    otherInfo_ = GetChannelDefaults().layerMask;
    const bool inverted = otherInfo_.indicates == ChannelIndicates::kSelectedAreas;
    // Either way nothing is hidden: 255 shows everything, and an inverted mask does so at 0. The
    // transparency and the kept pixels are the layer's own, so swapping them changes nothing, and
    // only the kept part of the mask starts out empty.
    other_ = {.mask = NewConstantPixelBuffer(Document().GetBounds(), 8, inverted ? 0 : 255),
              .transparency = layer_->channels[kTransparencySlot],
              .alternate = {layer_->alternate.channels, nullptr, layer_->alternate.source},
              .inverted = inverted};
    Redo();
  }

  void Undo() override {
    other_.ExchangeWith(*layer_);
    std::swap(Document().Properties().channelInfos.at(Document().MaskSlot()), otherInfo_);
    Document().RefreshLayerDisplays();
  }

  void Redo() override {
    // The swap comes first, because the view can only turn to the mask once the layer has one.
    Undo();
    TImageView* view = ActiveImageView();
    if (edit_ != EditAfterwards::kMask || !view || &view->Document() != &Document()) return;
    view->SetChannelState(ChannelMaskBit(Document().MaskSlot()), CompositeMaskForMode(Document().Mode()));
  }

  EditAfterwards edit_;
  LayerRef layer_;
  MaskedParts other_;
  ChannelInfo otherInfo_;
};

// `transparency` is null for an opaque layer.
PixelBufferRef ThroughMask(const PixelBufferRef& transparency, const TPixelBuffer& mask, bool inverted) {
  // An opaque layer counts as 255 everywhere, so the mask itself, or its inverse, becomes the
  // transparency.
  if (!transparency) return mask.CloneRect(mask.Bounds(), inverted ? Invert::kYes : Invert::kNo);
  // A new buffer, so the old transparency stays intact for Undo. A transparency of 200 under a
  // mask of 51 becomes 200 * 51 / 255 = 40; with the mask inverted, 51 counts as 204 and the
  // result is 160.
  const PixelBufferRef result = transparency->Clone();
  MultiplyChannels(*transparency, mask, *result, result->Bounds(), {.second = inverted});
  return result;
}

// Beyond what is kept of it, a mask is 255.
PixelBufferRef MaskOver(const TLayer& layer, const LongRect& rect) {
  const PixelBufferRef mask = NewConstantPixelBuffer(rect, 8, 255);
  layer.GetFullPixels().mask->CopyAllTo(*mask);
  return mask;
}

class TRemoveLayerMaskCommand : public TImageCommand {
public:
  TRemoveLayerMaskCommand(TImageDocument& document, int index, MaskFate fate)
      : TImageCommand(kCmdRemoveLayerMask, document), index_(index), fate_(fate) {
    ChainCommand(NewLayerCommand(document, OffCanvas::kKeep));
  }

private:
  void Do() override {
    layer_ = Document().ImageData()->GetLayerRef(index_);
    if (!layer_ || !layer_->HasMask()) RaiseFailure(kErrSilent);
    // From here on all work goes into other_, and the layer changes only in the swap at the end. A
    // cancelled or failed Apply therefore leaves the layer as it was.
    other_ = MaskedParts::Of(*layer_);
    if (fate_ == MaskFate::kApply) Apply();
    // Comes after Apply, which still needs to know whether the mask is inverted, and before the
    // swap. The layer gets no mask and plain switches, while its old ones move into other_ for
    // Undo.
    other_.mask = other_.alternate.mask = nullptr;
    other_.disabled = other_.inverted = false;
    Undo();
  }

  void Apply() {
    const TProgressTask task(Number());
    other_.alternate.source = nullptr;
    {
      // With pixels beyond the canvas there are two buffers to multiply, and each gets half of the
      // progress. The block ends the first part before the second buffer is begun.
      const auto part = BeginProgressPart(layer_->HasAlternate() ? 0.5 : 1);
      other_.transparency = ThroughMask(other_.transparency, *layer_->mask, layer_->maskInverted);
    }
    if (!layer_->HasAlternate()) return;
    PixelBufferRef& whole = other_.alternate.channels[kTransparencySlot];
    // The kept transparency covers all of the layer, which may be more than the mask does, so the
    // mask is first extended to the same bounds.
    whole = ThroughMask(whole, *MaskOver(*layer_, layer_->GetBounds()), layer_->maskInverted);
  }

  void Undo() override {
    other_.ExchangeWith(*layer_);
    Document().RefreshLayerDisplays();
  }
  void Redo() override { Undo(); }

  int index_;
  MaskFate fate_;
  LayerRef layer_;
  MaskedParts other_;
};

class TSetMaskDisabledCommand : public TImageCommand {
public:
  TSetMaskDisabledCommand(TImageDocument& document, int index, MaskSwitch to, CommandTraits traits)
      : TImageCommand(kCmdSwitchLayerMask, document, traits),
        index_(index),
        disabled_(to == MaskSwitch::kOff) {}

private:
  void Do() override {
    const LayerRef layer = Document().ImageData()->GetLayerRef(index_);
    if (!layer || !layer->HasMask()) return;
    // After the swap disabled_ holds the former state, so running this again brings it back. A
    // layer without a mask is passed over without a failure.
    std::swap(layer->maskDisabled, disabled_);
    Document().RefreshLayerDisplays();
  }

  int index_;
  bool disabled_;
};

}  // namespace

std::unique_ptr<TImageCommand> NewAddLayerMaskCommand(TImageDocument& document, EditAfterwards edit) {
  return std::make_unique<TAddLayerMaskCommand>(document, edit);
}

MaskFate AskApplyLayerMask() {
  const int answer = ShowAlert(kAlertApplyLayerMask);
  if (answer != kApplyButton && answer != kDiscardButton) RaiseFailure(kErrSilent);
  return answer == kApplyButton ? MaskFate::kApply : MaskFate::kDiscard;
}

std::unique_ptr<TImageCommand> NewRemoveLayerMaskCommand(TImageDocument& document, int index, MaskFate fate) {
  return std::make_unique<TRemoveLayerMaskCommand>(document, index, fate);
}

void PostRemoveLayerMaskCommand(TImageDocument& document, int index) {
  // The question is answered before there is a command, so after Cancel nothing is posted.
  PostEvent(NewRemoveLayerMaskCommand(document, index, AskApplyLayerMask()));
}

std::unique_ptr<TImageCommand> NewSetMaskDisabledCommand(TImageDocument& document, int index, MaskSwitch to,
                                                         CommandTraits traits) {
  return std::make_unique<TSetMaskDisabledCommand>(document, index, to, traits);
}
