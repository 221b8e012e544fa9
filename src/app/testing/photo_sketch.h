#pragma once

#include <string>
#include <vector>

#include "document/image/image_document.h"

// A small picture as text, a letter for each cell: r g b, c m y, k for black, . for white and + for grey.
using Sketch = std::vector<std::string>;

// A flat RGB image in which each cell of the sketch is a square of `scale` pixels.
ImageDataRef ImageOf(const Sketch& sketch, int scale);
// Grainy and faded, so that every filter finds something to do.
ImageDataRef FadedPhoto(LongPoint size);
// The middle of each such square of an RGB photo, as it looks on white; ? for any other colour.
Sketch SketchOf(const TImageDocument& photo, int scale);
