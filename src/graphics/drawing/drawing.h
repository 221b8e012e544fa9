#pragma once

// Colours, pen, lines and shapes of the current port. No call touches a pixel twice, so every shape can be
// drawn and taken away again with PenMode::kXor.

#include "core/geometry.h"
#include "core/region.h"
#include "graphics/colors/color.h"
#include "graphics/drawing/pattern.h"
#include "graphics/ports/port_state.h"

RGB16Color GetForeColorRGB();
RGB16Color GetBackColorRGB();
void SetForeColorRGB(RGB16Color color);
void SetBackColorRGB(RGB16Color color);

PenState GetPenState();
void SetPenState(const PenState& pen);
void SetPenSize(LongPoint size);
void SetPenMode(PenMode mode);
void SetPenPattern(const Pattern& pattern);
// One pixel, copying, solid. The pen stays where it is.
void ResetPenState();

void MovePenTo(LongPoint point);
void MovePenBy(LongPoint distance);
// With the pen, both ends included. The pen moves to the end.
void DrawLineTo(LongPoint point);
void DrawLineBy(LongPoint distance);

// With the pen, inside the shape.
void FrameRectWithPen(const LongRect& rect);
void FrameRegion(const Region& region);
void FrameOvalByMidpoint(const LongRect& rect);

// With the pen's pattern and mode. A rectangle is a region too.
void PaintRegion(const Region& region);
void PaintOval(const LongRect& rect);

// These ignore the pen.
void FillRectSolid(const LongRect& rect, RGB16Color color);
void PaintRectWithForeColor(const LongRect& rect);
void EraseRectToBackColor(const LongRect& rect);
void FillRectWithPattern(const LongRect& rect, const Pattern& pattern);
void FillRegionWithPattern(const Region& region, const Pattern& pattern);
void FillOvalWithPattern(const LongRect& rect, const Pattern& pattern);
// Every colour becomes its opposite, which a middle grey hardly shows: outlines use PenMode::kXor.
void InvertRegion(const Region& region);
