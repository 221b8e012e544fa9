#pragma once

#include <memory>
#include <optional>

#include "commands/base/image_command.h"
#include "pixels/masks/mask_source.h"

class TImageData;

// The layer that is kept for lettering. It is known by its name.
std::optional<int> FindLetteringLayer(const TImageData& image);

// Deselects, and lets the mask float in the foreground colour: over the lettering layer, which is made if
// need be, or over the target where the image can have no such layer.
std::unique_ptr<TImageCommand> NewTypePasteCommand(TImageView& view, MaskSourceRef letters);
