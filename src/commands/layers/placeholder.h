#pragma once

#include <memory>

#include "commands/base/image_command.h"
#include "core/geometry.h"

class TLayer;

// The layer's placement rectangle in the photo's pixels; empty when it has none.
LongRect GetPlacementRect(const TLayer& layer, const TImageDocument& document);

// Replaces the pixels of a layer that has a placement rectangle, and makes it the target. The source lands in
// the middle of that place, turned against it; one that does not fit is scaled to just cover it. The source
// is read at once and may then go; CanConvertLayer must hold.
std::unique_ptr<TImageCommand> NewCopyLayerIntoLayerCommand(const TImageDocument& source, int sourceLayer,
                                                            TImageView& target, int targetLayer);
