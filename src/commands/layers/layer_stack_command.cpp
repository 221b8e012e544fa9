/*
 * Swaps the image's layer list for a rearranged one. Do builds the other state (the list, the
 * changed switches and the channel state) without touching the document, then calls Exchange,
 * which trades it with the present state. After each call the members hold what was there before,
 * so undoing and redoing are the same call.
 */
#include "commands/layers/layer_stack_command.h"

#include <algorithm>
#include <utility>

#include "commands/selection/deposit_floating.h"
#include "document/image/image_document.h"
#include "document/image/layer_target.h"
#include "document/view/image_view.h"

TLayerStackCommand::TLayerStackCommand(CommandNumber number, TImageView& view, Channels channels)
    : TImageCommand(number, view), channels_(channels) {
  ChainCommand(NewLayerCommand(Document(), OffCanvas::kKeep));
}

void TLayerStackCommand::Do() {
  other_ = Document().ImageData()->GetLayerStack();
  Rearrange(other_);
  if (!other_.layers.empty()) other_.layers.front().grouping = Grouping::kAlone;

  otherSwitches_.clear();
  const auto linkOf = [](const LayerEntry& entry) { return entry.layer->linkGroup; };
  for (int index = 0; index < std::ssize(other_.layers); ++index) {
    const LayerRef& layer = other_.layers[index].layer;
    const bool visible = layer->visible || index == other_.target;
    const int16_t link =
        std::ranges::count(other_.layers, layer->linkGroup, linkOf) > 1 ? layer->linkGroup : 0;
    // Layers whose switches stay the same are not recorded. If two layers share link 3 and one is
    // deleted, the other counts once and gets link 0.
    if (visible != layer->visible || link != layer->linkGroup)
      otherSwitches_.push_back({layer, visible, link});
  }

  otherChannels_.reset();
  if (View()) {
    const ChannelMask colors = CompositeMaskForMode(Document().Mode());
    otherChannels_ = View()->GetChannelState();
    if (channels_ == Channels::kEditColors) otherChannels_->target = otherChannels_->shown = colors;
  }
  Exchange();
}

void TLayerStackCommand::Exchange() {
  const LayerRef oldTarget = Document().ImageData()->GetTargetLayerRef();
  const bool keepsTarget = !other_.layers.empty() && other_.layers[other_.target].layer == oldTarget;
  // The pick ends before the lists are exchanged, while its layer is still in the image.
  if (oldTarget && oldTarget->editTarget && !keepsTarget)
    oldTarget->editTarget->Deactivate(TLayerTarget::Notify::kYes);

  // Read before anything changes, since this is what the next Exchange must put back.
  const ChannelState channels = View() ? View()->GetChannelState() : ChannelState{};
  Document().ImageData()->ExchangeLayerList(other_);
  for (LayerSwitches& switches : otherSwitches_) {
    std::swap(switches.layer->visible, switches.visible);
    std::swap(switches.layer->linkGroup, switches.linkGroup);
  }
  Document().RefreshLayerDisplays();
  if (View() && otherChannels_) View()->SetChannelState(*std::exchange(otherChannels_, channels));
}

void MakeLayered(LayerStack& stack) {
  // A stack that already has layers stays as it is, so calling this twice does no harm.
  if (!stack.layers.empty()) return;
  const auto background = MakeCounted<TLayer>();
  background->info.name = DefaultLayerName(0);
  background->preserveTransparency = true;
  background->channels = std::exchange(stack.flatColors, {});
  background->placeInFile = stack.flatPlaceInFile;
  stack.layers.push_back({background});
}
