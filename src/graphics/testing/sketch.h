#pragma once

#include <string>
#include <vector>

#include "core/geometry.h"
#include "graphics/ports/offscreen_port.h"
#include "graphics/ports/port.h"

using Sketch = std::vector<std::string>;

// A character for each device pixel: '#' is black, '.' white, 'r', 'g' and 'b' are the primary colours, and
// '+' is anything else.
Sketch SketchOf(const GraphicsPort& port);

// A white port that draws black on white.
class Paper : public OffscreenPort {
public:
  explicit Paper(LongPoint size, double ratio = 1);
};
