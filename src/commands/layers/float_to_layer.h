#pragma once

#include <memory>

#include "commands/base/image_command.h"
#include "document/image/layer.h"

// Only a floating image that has all the colour channels can go to a layer.

struct FloatLayerSettings {
  LayerInfo info;
  Grouping grouping = Grouping::kAlone;
};

// What makes the layer look as the floating image does; a dialog may change it.
FloatLayerSettings ProposeLayerForFloating(const TImageDocument& document);
// The floating image becomes a layer above the target, or below it if it floats behind.
std::unique_ptr<TImageCommand> NewFloatToLayerCommand(TImageView& view, const FloatLayerSettings& settings);

// Takes it off the photo, and leaves nothing selected.
std::unique_ptr<TImageCommand> NewRemoveFloatingCommand(TImageDocument& document);

// It goes on floating, over another layer, which becomes the target.
std::unique_ptr<TImageCommand> NewMoveFloatToLayerCommand(TImageView& view, int index);

// A copy of what is selected in the target layer, or of all of it, becomes a layer a little lower and further
// right. What floats already becomes one where it is.
std::unique_ptr<TImageCommand> NewDuplicateToLayerCommand(TImageView& view);
