#pragma once

#include <memory>

#include "commands/base/image_command.h"
#include "pixels/transform/rotate.h"

enum class FlipAxes { kHorizontal, kVertical, kBoth };

// These mirror or turn the whole image: every channel of every layer, and the canvas with it.

std::unique_ptr<TImageCommand> NewFlipCommand(TImageDocument& document, FlipAxes axes);

// Where the angle is no multiple of 90 degrees, the image must have 8 bits, and grows by empty corners.
// Fails with kErrImageTooLarge if there is no room for them.
std::unique_ptr<TImageCommand> NewRotateCommand(TImageDocument& document, Angle angle);
