#include "commands/base/alternate_swap.h"

#include <utility>

#include "document/image/image_document.h"
#include "document/view/image_view.h"

namespace {

class TAlternateSwapCommand : public TImageCommand {
public:
  TAlternateSwapCommand(TImageDocument& document, AlternateSet alternate, CanvasPixels canvas)
      : TImageCommand(0, document), other_(std::move(alternate)), canvas_(canvas) {}

private:
  void Do() override {
    if (!WasEverApplied()) layer_ = Document().ImageData()->GetTargetLayerRef();
    if (!layer_) return;
    if (canvas_ == CanvasPixels::kKeep) return std::swap(layer_->alternate, other_);
    layer_->ExchangeWithAlternate(other_, Document().Mode());
    Document().InvalidateAll();
  }

  LayerRef layer_;
  AlternateSet other_;
  CanvasPixels canvas_;
};

}  // namespace

std::unique_ptr<TImageCommand> NewAlternateSwapCommand(TImageDocument& document, AlternateSet alternate,
                                                       CanvasPixels canvas) {
  return std::make_unique<TAlternateSwapCommand>(document, std::move(alternate), canvas);
}

std::unique_ptr<TImageCommand> NewEmptyAlternateSwapCommand(TImageDocument& document) {
  return NewAlternateSwapCommand(document, {}, CanvasPixels::kKeep);
}

std::unique_ptr<TImageCommand> NewDropAlternateCommandFor(TImageDocument& document, ChannelMask edited) {
  const ChannelMask ofLayer = CompositeMaskForMode(document.Mode()) | ChannelMaskBit(document.MaskSlot()) |
                              ChannelMaskBit(kTransparencySlot);
  return (edited & ofLayer) != 0 ? NewEmptyAlternateSwapCommand(document) : nullptr;
}

std::unique_ptr<TImageCommand> NewDropAlternateCommand(TImageView& view) {
  return NewDropAlternateCommandFor(view.Document(), view.TargetChannels());
}
