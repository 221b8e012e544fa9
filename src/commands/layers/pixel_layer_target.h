#pragma once

#include <functional>
#include <memory>

#include "commands/base/image_command.h"
#include "document/image/layer_target.h"
#include "pixels/channel_mask.h"

// What a picked layer needs of the tools and of the clipboard. Until they fill these in, nothing happens.
struct LayerTargetHooks {
  using Timing = TLayerTarget::Timing;

  // While it is, picking a layer deposits and drops the selection.
  std::function<bool()> isDefaultToolCurrent = [] { return true; };
  // The handles around the layer: they come, are dragged, and go.
  std::function<void(TLayerTarget&, TImageView&)> beginTracking = [](auto&&...) {};
  std::function<void(TLayerTarget&, TImageView&, LongPoint, const platform::MouseEvent&)> trackMouse =
      [](auto&&...) {};
  std::function<void(TLayerTarget&, TImageView&)> endTracking = [](auto&&...) {};
  // For handles that did not come by a press in the photo, which must not move under the mouse.
  std::function<void(TLayerTarget&)> bringHandlesIntoSight = [](auto&&...) {};

  // Answers whether the layer is on the clipboard, or will be: only then does Cut go on to clear it.
  std::function<bool(TImageView&, Timing)> copy = [](auto&&...) { return false; };
  std::function<void(TLayer&, TImageView&, const LongRect&, Timing)> paste = [](auto&&...) {};

  // Into an empty layer that keeps a place for a photo: the words that ask for it.
  std::function<void(TLayer&, const TImageDocument&)> drawPrompt = [](auto&&...) {};
};

LayerTargetHooks& GetLayerTargetHooks();

// For LayerHooks.
std::unique_ptr<TLayerTarget> NewPixelLayerTarget(TLayer& layer);

// Empties these channels of the target layer, and drops the selection. A place that has lost its photo asks
// for one again.
std::unique_ptr<TImageCommand> NewClearLayerCommand(TImageView& view, ChannelMask channels);
