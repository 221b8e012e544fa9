#pragma once

#include <memory>

#include "commands/base/image_command.h"
#include "pixels/rows/coverage_rows.h"

class Features;

// These clean the edge of the floating image, if it has all the target channels, or else of the target layer.

// The outermost `width` pixels take the colours from further in. Fails with kErrNothingToSpread if nothing
// is.
std::unique_ptr<TImageCommand> NewDefringeCommand(TImageView& view, int width);
// Divides what a background of that colour has left in them out of the partly transparent pixels.
std::unique_ptr<TImageCommand> NewRemoveMatteCommand(TImageView& view, rows::Matte matte);

// The submenu Clean Edges.
void InstallMatting(Features& features);
