#pragma once

#include <memory>

#include "commands/canvas/resize_commands.h"
#include "pixels/transform/perspective.h"

// Makes what is inside the corners the whole photo, upright and of that size. They are those of a rectangle
// inside the photo, turned by 45 degrees at most; only a photo of 8 bits can take a turned one.
std::unique_ptr<TImageCommand> NewCropCommand(TImageDocument& document, const Quad& corners,
                                              const ImageSize& size);
// Changes no pixel that stays.
std::unique_ptr<TImageCommand> NewCropCommand(TImageDocument& document, const LongRect& rect);
