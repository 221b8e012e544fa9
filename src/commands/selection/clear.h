#pragma once

#include <memory>

#include "commands/base/image_command.h"
#include "pixels/channel_mask.h"

// Empties what is selected of these channels, or all of them without a selection: a layer becomes transparent
// if it can, and all else takes the background colour. An image that floats over just them is thrown away.
std::unique_ptr<TImageCommand> NewClearCommand(TImageDocument& document, ChannelMask channels);
void PostClearCommand(TImageView& view);

// Asks, and then empties the whole of the target channels, whatever is selected.
void PostEraseImageCommand(TImageView& view);
