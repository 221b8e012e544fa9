/*
 * Deposits a floating image in a way that can be run backwards. Do works out the state the
 * document is to have, and Exchange swaps it with the state it has; since the members then hold
 * the former state, Undo and Redo are that same swap. When nothing floats, deposits_ stays false
 * and none of them changes anything.
 */
#include "commands/selection/deposit_floating.h"

#include <utility>

#include "codes/commands/layers.h"
#include "document/image/image_document.h"

namespace {

PixelBufferRef ShapeAsSelection(const SelectedArea& area) {
  // An area without a mask stands for its whole rectangle, so it gets a mask filled with 255.
  if (area.rect.IsEmpty()) return nullptr;
  return area.mask ? area.mask->CloneRect(area.rect) : NewConstantPixelBuffer(area.rect, 8, 255);
}

class TLayerStateCommand : public TImageCommand {
public:
  TLayerStateCommand(TImageDocument& document, OffCanvas offCanvas)
      : TImageCommand(kCmdDepositFloating, document, {.causesChange = false}), offCanvas_(offCanvas) {}

private:
  void Do() override {
    const FloatingImageRef floating = Document().Selection().GetFloatingImage();
    deposits_ = static_cast<bool>(floating);
    if (!deposits_) return;
    // Taken before Exchange, which removes the floating image this shape belongs to.
    otherMask_ = ShapeAsSelection(Document().Selection().GetClippedSelection());
    layer_ = Document().ImageData()->GetTargetLayerRef();
    if (layer_) {
      // Discarding stores the channels as they are, so the swap leaves the layer looking the same.
      otherAlternate_ = offCanvas_ == OffCanvas::kKeep
                            ? ExtendLayerWithFloatingImage(*layer_, *floating, Document().Mode())
                            : layer_->alternate.channels;
    }
    Exchange();
  }
  void Undo() override { Exchange(); }
  void Redo() override { Exchange(); }
  bool HasOwnEffect() const override { return deposits_; }

  void Exchange() {
    if (!deposits_) return;
    TSelection& selection = Document().Selection();
    if (layer_) std::swap(layer_->alternate.channels, otherAlternate_);
    selection.ExchangeFloating(otherFloating_);
    // The present mask goes into otherMask_ while the one held there becomes the selection.
    selection.SetSelection(std::exchange(otherMask_, selection.Mask()));
  }

  OffCanvas offCanvas_;
  bool deposits_ = false;
  LayerRef layer_;
  FloatingState otherFloating_;
  PixelBufferRef otherMask_;
  ChannelSet otherAlternate_;
};

}  // namespace

std::unique_ptr<TImageCommand> NewLayerCommand(TImageDocument& document, OffCanvas offCanvas) {
  return std::make_unique<TLayerStateCommand>(document, offCanvas);
}
