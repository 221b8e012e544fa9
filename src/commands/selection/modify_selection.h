#pragma once

#include <cstdint>
#include <memory>

#include "commands/base/image_command.h"

class TPixelBuffer;

// These change the outline of what is selected. Amounts are pixels, and at least 1. Where the selection
// touches the edge of the photo it counts as going on beyond it, except for a border.

std::unique_ptr<TImageCommand> NewFeatherSelectionCommand(TImageView& view, int radius);
std::unique_ptr<TImageCommand> NewSmoothSelectionCommand(TImageView& view, int radius);
std::unique_ptr<TImageCommand> NewExpandSelectionCommand(TImageView& view, int amount);
std::unique_ptr<TImageCommand> NewContractSelectionCommand(TImageView& view, int amount);
// A soft band along the outline.
std::unique_ptr<TImageCommand> NewBorderSelectionCommand(TImageView& view, int width);

// Every sample shines on those around it, and loses `decrement` with each step down or across.
void SpreadRamp(TPixelBuffer& mask, uint8_t decrement);
