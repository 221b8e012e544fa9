#pragma once

// Colours, pen, lines and shapes of a port. No call touches a pixel twice, so every shape can be
// drawn and taken away again with PenMode::kXor.

#include "core/geometry.h"
#include "core/region.h"
#include "graphics/colors/color.h"
#include "graphics/ports/pattern.h"
#include "graphics/ports/port.h"

void SetForeColorRGB(GraphicsPort& port, RGB16Color color);
void SetBackColorRGB(GraphicsPort& port, RGB16Color color);

PenState GetPenState(const GraphicsPort& port);
void SetPenState(GraphicsPort& port, const PenState& pen);
void SetPenSize(GraphicsPort& port, LongPoint size);
void SetPenMode(GraphicsPort& port, PenMode mode);
// One pixel, copying, solid. The pen stays where it is.
void ResetPenState(GraphicsPort& port);

void MovePenTo(GraphicsPort& port, LongPoint point);
// With the pen, both ends included. The pen moves to the end.
void DrawLineTo(GraphicsPort& port, LongPoint point);

// With the pen, inside the shape.
void FrameRectWithPen(GraphicsPort& port, const LongRect& rect);
void FrameRegion(GraphicsPort& port, const Region& region);
void FrameOvalByMidpoint(GraphicsPort& port, const LongRect& rect);

// With the pen's pattern and mode. A rectangle is a region too.
void PaintRegion(GraphicsPort& port, const Region& region);
void PaintOval(GraphicsPort& port, const LongRect& rect);

// These ignore the pen.
void FillRectSolid(GraphicsPort& port, const LongRect& rect, RGB16Color color);
void PaintRectWithForeColor(GraphicsPort& port, const LongRect& rect);
void EraseRectToBackColor(GraphicsPort& port, const LongRect& rect);
void FillRectWithPattern(GraphicsPort& port, const LongRect& rect, const Pattern& pattern);
void FillRegionWithPattern(GraphicsPort& port, const Region& region, const Pattern& pattern);
void FillOvalWithPattern(GraphicsPort& port, const LongRect& rect, const Pattern& pattern);
// Every colour becomes its opposite, which a middle grey hardly shows: outlines use PenMode::kXor.
void InvertRegion(GraphicsPort& port, const Region& region);
