#pragma once

#include <optional>
#include <string_view>

#include "core/geometry.h"
#include "platform/image.h"

namespace platform {

// The size that an SVG document gives itself, in logical pixels; nothing if the text is not one.
std::optional<LongPoint> SvgSize(std::string_view svg);

// The document stretched to the logical `size` on a transparent ground. Fails if the text is not SVG.
Image RenderSvg(std::string_view svg, LongPoint size, double ratio = 1);

}  // namespace platform
