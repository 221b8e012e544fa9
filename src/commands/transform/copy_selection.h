#pragma once

#include <memory>

#include "commands/base/image_command.h"
#include "core/geometry.h"

// Two photos of at most 8 bits, in whatever modes.
bool CanCopyPixelsTo(const TImageView& source, const TImageView& target);

// The selected pixels, or without a selection all of the edited channels, come to float over the target,
// moved by `offset`. They are taken at once.
std::unique_ptr<TImageCommand> NewCopySelectionCommand(TImageView& source, TImageView& target,
                                                       LongPoint offset);
