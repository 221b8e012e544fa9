#pragma once

#include <memory>

#include "commands/base/image_command.h"
#include "commands/transform/quad.h"
#include "document/image/layer.h"
#include "pixels/transform/rotate.h"

// These lift the selected pixels, or all if none are selected, and leave them floating in their new shape.
// What is left of them wholly outside the image is gone.

// Maps the bounds of PieceToTransform onto the corners, which are convex.
std::unique_ptr<TImageCommand> NewFreeTransformCommand(TImageView& view, const RealQuad& corners);
std::unique_ptr<TImageCommand> NewFlipSelectionCommand(CommandNumber number, TImageView& view, Flips flips);
// About the middle of what is seen of the selection.
std::unique_ptr<TImageCommand> NewRotateSelectionCommand(TImageView& view, Angle angle);

// Maps the bounds of a layer with transparency onto the corners. Its mask goes along if it is linked.
std::unique_ptr<TImageCommand> NewTransformLayerCommand(TImageView& view, LayerRef layer,
                                                        const RealQuad& corners);
