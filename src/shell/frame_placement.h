#pragma once

#include <optional>
#include <string_view>

#include "core/geometry.h"
#include "platform/frame.h"

// Where the frame was when the program last ended, fitted to the screens that are there now.
platform::FramePlacement ReadWindowPlacement();
void SaveWindowPlacement(const platform::FramePlacement& placement);

// From "[left,top,width,height]".
std::optional<LongRect> ParseFrameBounds(std::string_view text);
// Without stored bounds, nearly all of the usable area.
LongRect FitFrameBounds(const std::optional<LongRect>& stored, const LongRect& usable);
