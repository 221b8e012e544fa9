/*
 * Empties the target layer's alternate set by exchanging it with an empty one that the command
 * holds, so that the same exchange serves Do, Undo and Redo.
 */
#include "commands/base/alternate_swap.h"

#include <utility>

#include "document/image/image_document.h"
#include "document/view/image_view.h"

namespace {

class TDropAlternateCommand : public TImageCommand {
public:
  explicit TDropAlternateCommand(TImageDocument& document) : TImageCommand(0, document) {}

private:
  void Do() override {
    // Found only the first time, since Undo and Redo must reach the same layer even when another
    // has become the target.
    if (!WasEverApplied()) layer_ = Document().ImageData()->GetTargetLayerRef();
    if (layer_) std::swap(layer_->alternate, other_);
  }

  // After Do, other_ holds what the layer had; if that was empty, nothing has changed.
  bool HasOwnEffect() const override { return other_ != AlternateSet{}; }

  LayerRef layer_;
  AlternateSet other_;
};

}  // namespace

std::unique_ptr<TImageCommand> NewDropAlternateCommandFor(TImageDocument& document, ChannelMask edited) {
  const ChannelMask ofLayer = CompositeMaskForMode(document.Mode()) | ChannelMaskBit(document.MaskSlot()) |
                              ChannelMaskBit(kTransparencySlot);
  return (edited & ofLayer) != 0 ? std::make_unique<TDropAlternateCommand>(document) : nullptr;
}

std::unique_ptr<TImageCommand> NewDropAlternateCommand(TImageView& view) {
  return NewDropAlternateCommandFor(view.Document(), view.TargetChannels());
}
