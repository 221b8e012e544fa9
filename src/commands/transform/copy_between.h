#pragma once

#include <memory>

#include "commands/base/image_command.h"
#include "document/image/layer.h"

// From one photo into another. Both commands take their pixels when they are made.

// Both show their colours, and in the same mode.
bool CanCopyPixelsTo(const TImageView& source, const TImageView& target);

// The selected pixels come to float over the target, moved by `offset`.
std::unique_ptr<TImageCommand> NewCopySelectionCommand(TImageView& source, TImageView& target,
                                                       LongPoint offset);

// The topmost layer that keeps a place for a photo there; null if there is none.
LayerRef FindLayerByPlacement(const TImageDocument& document, LongPoint pixel);
// The source's target layer replaces the pixels of such a layer, centred on its place. Unless it fits in, it
// is scaled to just cover it.
std::unique_ptr<TImageCommand> NewCopyIntoPlaceCommand(TImageView& source, TImageView& target,
                                                       LayerRef place);
