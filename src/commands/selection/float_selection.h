#pragma once

#include <memory>

#include "commands/base/image_command.h"
#include "document/selection/floating_image.h"

// Whether the pixels also stay where they were.
enum class Lifting { kCut, kCopy };

// Lets what is selected of the view's target channels float, where it is. What floats there already stays as
// it is, but to be copied it is deposited and floats once more. Cancels silently when nothing is selected.
std::unique_ptr<TImageCommand> NewFloatSelectionCommand(CommandNumber number, TImageView& view,
                                                        Lifting lifting);

// Takes what floats off the picture, and lays the other on; either may be null. Chained after the command
// above, it gives what was lifted a replacement.
std::unique_ptr<TImageCommand> NewFloatingReplaceCommand(TImageDocument& document, FloatingImageRef other);
