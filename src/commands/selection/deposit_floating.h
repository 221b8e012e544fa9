#pragma once

#include <memory>

#include "commands/base/image_command.h"

// What becomes of the part of a floating image that reaches beyond the canvas.
enum class OffCanvas { kDiscard, kKeep };

// Makes no layer: it deposits the floating image, whose shape stays selected. Whatever must not find anything
// floating chains it. It can be undone, counts as no change, and does nothing when nothing floats.
std::unique_ptr<TImageCommand> NewLayerCommand(TImageDocument& document, OffCanvas offCanvas);
