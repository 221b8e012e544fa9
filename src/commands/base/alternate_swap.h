#pragma once

#include <memory>

#include "commands/base/image_command.h"
#include "pixels/channel_mask.h"

// A layer that reaches beyond the canvas has all its pixels a second time, in its alternate set. Whatever
// changes those on the canvas chains one of these, so that the target layer's set goes, and comes back with
// Undo.

// Null, which chains nothing, when only alpha channels are edited.
std::unique_ptr<TImageCommand> NewDropAlternateCommandFor(TImageDocument& document, ChannelMask edited);
// For the view's target channels.
std::unique_ptr<TImageCommand> NewDropAlternateCommand(TImageView& view);
