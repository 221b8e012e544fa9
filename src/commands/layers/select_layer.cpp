/*
 * Makes another layer the target, alone or together with the view's channels. The layer command
 * keeps the other state rather than a new and an old one: Do exchanges it with the image's, so a
 * second run puts everything back. The channels command chains a layer change and a mask switch
 * only where they are needed, and its own part touches nothing but the view.
 */
#include "commands/layers/select_layer.h"

#include <utility>
#include <vector>

#include "codes/commands/layers.h"
#include "commands/layers/layer_masks.h"
#include "commands/selection/deposit_floating.h"
#include "core/failure.h"
#include "document/image/image_document.h"
#include "document/image/layer_target.h"
#include "document/view/image_view.h"

namespace {

class TSelectLayerCommand : public TImageCommand {
public:
  TSelectLayerCommand(TImageView& view, int index, SelectLayerOptions options)
      : TImageCommand(kCmdSelectLayer, view, {.causesChange = false, .joinsStep = true}),
        other_(index),
        showOnly_(options.showOnly) {
    ChainCommand(NewLayerCommand(Document(), OffCanvas::kKeep));
  }

private:
  void Prepare() override {
    const TImageData& image = *Document().ImageData();
    // A bad index fails here, before this command has changed anything.
    if (other_ < 0 || other_ >= image.CountLayers()) RaiseFailure(kErrSilent);
    if (!showOnly_ || image.IsLayerVisible(other_)) return;
    for (int index = 0; index < image.CountLayers(); ++index) {
      // Only eyes that must change are kept. With layers shown, hidden, hidden, shown and index 2,
      // the list gets layer 0 to hide, 2 to show and 3 to hide; layer 1 stays out.
      if (index == other_ || image.IsLayerVisible(index))
        otherEyes_.emplace_back(image.GetLayerRef(index), index == other_);
    }
    // Eyes alter the picture, while a new target alone does not.
    SetCausesChange(true);
  }

  void Do() override {
    TImageData& image = *Document().ImageData();
    if (image.HasNoLayers()) return;
    // The edit target belongs to the layer that is still the target, so it has to go before the
    // exchange; its counterpart is looked up after it.
    TLayerTarget* picked = image.GetTargetLayerRef()->editTarget.get();
    const bool wasPicked = picked && picked->ActiveView();
    if (wasPicked) picked->Deactivate(TLayerTarget::Notify::kYes);

    image.SetTargetLayer(std::exchange(other_, image.GetTargetLayer()));
    for (auto& [layer, visible] : otherEyes_) visible = std::exchange(layer->visible, visible);
    Document().RefreshLayerDisplays();
    if (wasPicked && View()) EditTargetOf(*image.GetTargetLayerRef())->Activate(*View());
  }

  int other_;
  bool showOnly_;
  std::vector<std::pair<LayerRef, bool>> otherEyes_;
};

class TSelectLayerChannelsCommand : public TImageCommand {
public:
  TSelectLayerChannelsCommand(TImageView& view, int index, ChannelMask target, ChannelMask shown)
      : TImageCommand(kCmdSelectLayer, view, {.causesChange = false, .joinsStep = true}),
        before_(view.GetChannelState()),
        after_{target, shown, before_.excluded} {
    const TImageData& image = *Document().ImageData();
    const LayerRef layer = image.GetLayerRef(index);
    const bool changesTarget = index != image.GetTargetLayer();
    const bool switchesMaskOn = layer && layer->maskDisabled && IsChannelInMask(image.MaskSlot(), target);
    // When only the view's channels differ, nothing in the document changes and there is nothing
    // to undo.
    SetCanUndo(changesTarget || switchesMaskOn);
    if (changesTarget) ChainCommand(NewSelectLayerCommand(view, index, {.showOnly = true}));
    if (switchesMaskOn) ChainCommand(NewSetMaskDisabledCommand(Document(), index, MaskSwitch::kOn));
  }

private:
  void Do() override { Choose(after_); }
  void Undo() override { Choose(before_); }
  void Choose(const ChannelState& state) {
    // The view can be gone by the time of an Undo.
    if (View()) View()->SetChannelState(state);
  }

  ChannelState before_;
  ChannelState after_;
};

}  // namespace

std::unique_ptr<TImageCommand> NewSelectLayerCommand(TImageView& view, int index,
                                                     SelectLayerOptions options) {
  return std::make_unique<TSelectLayerCommand>(view, index, options);
}

void PostSelectLayerCommand(TImageView& view, int index, SelectLayerOptions options) {
  if (index == view.Document().ImageData()->GetTargetLayer()) return;
  PostEvent(NewSelectLayerCommand(view, index, options));
}

std::unique_ptr<TImageCommand> NewSelectLayerChannelsCommand(TImageView& view, int index, ChannelMask target,
                                                             ChannelMask shown) {
  return std::make_unique<TSelectLayerChannelsCommand>(view, index, target, shown);
}
