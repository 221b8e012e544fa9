#pragma once

// What the views of palettes draw alike.

#include <string>

#include "codes/types.h"
#include "core/geometry.h"
#include "core/region.h"
#include "graphics/ports/port_state.h"
#include "platform/look.h"

class GraphicsPort;

// A line icon of the resources at its own size, in the middle of the box. Only its shape counts.
void DrawSmallIcon(GraphicsPort& port, IconNumber icon, const LongRect& box, platform::look::Color color);
// The same, as large as the box.
void DrawScaledIcon(GraphicsPort& port, IconNumber icon, const LongRect& box, platform::look::Color color);

enum class ToolButtonState { kPlain, kDimmed, kHovered, kPressed, kChosen };

// A flat button with an icon, over what is there: a tool, a cell of an icon strip, a button of a title.
void DrawToolButton(GraphicsPort& port, IconNumber icon, const LongRect& box, ToolButtonState state);

struct LabelStyle {
  TextFace face = kFacePlain;
  platform::look::Color color = platform::look::kText;
};

int32_t MeasureLabel(const std::string& text, TextFace face = kFacePlain);
// One line, from the left of the box and half way down. What does not fit gives way to an ellipsis.
void DrawLabel(GraphicsPort& port, std::string text, const LongRect& box, LabelStyle style = {});

// The band along the inside of a rectangle, as drags show it on the overlay.
Region OutlineBand(const LongRect& rect, int32_t thickness = 2);
