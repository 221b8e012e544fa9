#pragma once

#include <memory>

#include "commands/base/image_command.h"
#include "pixels/channel_mask.h"

struct SelectLayerOptions {
  bool showOnly = false;  // if the layer is hidden, it becomes the only one that is shown
};

// Deposits what floats, and makes the layer the target. To the user this is no step of its own, so an Undo of
// the step before it first comes back to the layer of that.
std::unique_ptr<TImageCommand> NewSelectLayerCommand(TImageView& view, int index,
                                                     SelectLayerOptions options = {});
// Does nothing when it is the target already.
void PostSelectLayerCommand(TImageView& view, int index, SelectLayerOptions options = {});

// Also chooses the view's channels. A mask that is to be edited is switched on.
std::unique_ptr<TImageCommand> NewSelectLayerChannelsCommand(TImageView& view, int index, ChannelMask target,
                                                             ChannelMask shown);
