#pragma once

#include <memory>
#include <optional>

#include "commands/base/image_command.h"
#include "commands/transform/quad.h"
#include "document/image/image_data.h"

// Maps the photo's bounds onto these corners, within its bounds. Unlike a part that was selected, it does not
// float afterwards.
std::unique_ptr<TImageCommand> NewTurnPhotoCommand(TImageView& view, const RealQuad& corners);

// The largest part in the photo's proportions that has none of the empty corners which such turns leave.
// Nothing if there are none.
std::optional<LongRect> PartWithoutEmptyCorners(const TImageData& image);
