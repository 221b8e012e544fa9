#pragma once

#include <memory>
#include <optional>

#include "commands/base/image_command.h"
#include "filters/scans/photo_edges.h"
#include "pixels/transform/rotate.h"

class Features;

// In a grey or RGB photo of 8 bits, as it looks.
std::optional<PrintCorners> FindPrintIn(const TImageDocument& photo);

// Levels the print's top edge and trims the photo to the print, in one resampling. A side that runs off the
// photo moves in until it doesn't. Null if the print is turned by less than `tolerance`, or has no area.
std::unique_ptr<TImageCommand> NewStraightenAndCropCommand(TImageDocument& photo, const PrintCorners& corners,
                                                           Angle tolerance);

void InstallStraighten(Features& features);
