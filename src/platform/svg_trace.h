#pragma once

#include <string_view>
#include <vector>

#include "platform/outline.h"

namespace platform {

struct TracedShape {
  Outline outline;  // in the units of the view box
  OutlineFill fill = OutlineFill::kWinding;
  uint32_t rgb = 0;  // 0xRRGGBB
  bool isOpaque = true;
};

// What an SVG document paints in flat colours, in its order. Transforms, references and styles are resolved,
// and a stroke is the shape that it covers. The document must hold no text. Fails if it is not SVG.
std::vector<TracedShape> TraceSvg(std::string_view svg);

}  // namespace platform
