#pragma once

// UTF-8 text in a port's font and foreground colour. What lies behind the letters stays.

#include <string>
#include <string_view>

#include "core/geometry.h"
#include "graphics/ports/port.h"
#include "graphics/text/fonts.h"
#include "platform/font.h"

void SetPortTextStyle(GraphicsPort& port, const TextStyle& style);

platform::FontMetrics GetFontMetricsInfo(const GraphicsPort& port);

// One line. Its baseline starts at the pen, which moves to its end.
int MeasureTextWidth(const GraphicsPort& port, std::string_view text);
void DrawTextRun(GraphicsPort& port, std::string_view text);

enum class Justification { kRight = -1, kLeft = 0, kCenter = 1 };

// Lines from the top of the box, wrapped to its width and clipped to it, with tabs expanded. The
// pen stays. Measuring answers the height that all the lines need.
int MeasureTextBox(const GraphicsPort& port, std::string_view text, int width);
void DrawTextInBox(GraphicsPort& port, std::string_view text, const LongRect& box,
                   Justification justification = Justification::kLeft);

// Ends a text that is too wide with an ellipsis, never inside a character. Answers whether it was.
bool TruncateTextToWidth(const GraphicsPort& port, std::string& text, int width);
