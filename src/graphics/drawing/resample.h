#pragma once

#include "core/geometry.h"
#include "graphics/drawing/transfer.h"
#include "graphics/ports/pixel_map.h"
#include "platform/image.h"

// Lays one rectangle of device pixels over another.
struct Stretching {
  LongRect from;      // counts from the source's top left
  LongRect readable;  // the part of `from` that has pixels; beyond it, its edges repeat
  LongRect to;
  Stretch method = Stretch::kNearest;
};

// The pixels that land in `wanted`, as an image of its size. No rectangle may be empty.
platform::Image Resample(const PixelMapReader& source, const Stretching& stretching, const LongRect& wanted);
