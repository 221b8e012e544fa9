#pragma once

#include <memory>

#include "commands/base/image_command.h"
#include "document/image/layer.h"

// A layer that reaches beyond the canvas has all its pixels a second time, in its alternate set. Whatever
// changes those on the canvas chains one of these, so that the set goes, and comes back with Undo.

enum class CanvasPixels { kKeep, kResetFromAlternate };

// Gives the target layer this set. Does nothing in a flat image.
std::unique_ptr<TImageCommand> NewAlternateSwapCommand(TImageDocument& document, AlternateSet alternate,
                                                       CanvasPixels canvas);
std::unique_ptr<TImageCommand> NewEmptyAlternateSwapCommand(TImageDocument& document);

// Null, which chains nothing, when only alpha channels are edited.
std::unique_ptr<TImageCommand> NewDropAlternateCommandFor(TImageDocument& document, ChannelMask edited);
// For the view's target channels.
std::unique_ptr<TImageCommand> NewDropAlternateCommand(TImageView& view);
