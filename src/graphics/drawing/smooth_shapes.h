#pragma once

// Shapes with soft edges, for controls that draw themselves. They ignore the pen, and cannot be taken away
// by drawing them again.

#include "core/geometry.h"
#include "graphics/colors/color.h"

class GraphicsPort;

// A radius of half the side makes a disc.
void FillRoundedRect(GraphicsPort& port, const LongRect& rect, double radius, RGB16Color color);

// Between the pixels: the middle of pixel (0, 0) is (0.5, 0.5).
using ExactPoint = BasicPoint<double>;

// With round ends.
void DrawSmoothLine(GraphicsPort& port, ExactPoint from, ExactPoint to, double width, RGB16Color color);
