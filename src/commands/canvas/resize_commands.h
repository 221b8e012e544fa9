#pragma once

#include <memory>

#include "commands/base/image_command.h"
#include "document/image/image_size.h"

// Scales every layer and channel. Null when the photo has that size already.
std::unique_ptr<TImageCommand> NewResizeCommand(TImageDocument& document, const ImageSize& size);

// Where the photo lies on its new canvas, in reading order.
enum class Anchor { kTopLeft, kTop, kTopRight, kLeft, kMiddle, kRight, kBottomLeft, kBottom, kBottomRight };

// Adds a margin, in the background colour or transparent, or cuts one off. Null when the size stays.
std::unique_ptr<TImageCommand> NewCanvasSizeCommand(TImageDocument& document, LongPoint size, Anchor anchor);
