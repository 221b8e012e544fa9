#pragma once

#include <memory>

#include "commands/base/image_command.h"
#include "core/geometry.h"

// Adds two layers above the target: the shape of what CollectCopySource names, in the foreground colour and
// moved by `offset`, and over it a copy of those pixels. When everything is selected, the canvas grows by
// twice the offset where the shadow falls. The view must be able to get a layer.
std::unique_ptr<TImageCommand> NewDropShadowCommand(TImageView& view, LongPoint offset, uint8_t opacity);
