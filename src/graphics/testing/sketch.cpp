/*
 * Turns a port's pixels into rows of characters that tests can compare or search, and makes white
 * ports to draw on. SketchOf reads one device row at a time into a reused buffer and maps each
 * pixel to its character.
 */
#include "graphics/testing/sketch.h"

#include <algorithm>
#include <iterator>

#include "graphics/drawing/drawing.h"

namespace {

char CharacterOf(platform::Pixel pixel) {
  switch (pixel) {
    case platform::kBlackPixel: return '#';
    case platform::kWhitePixel: return '.';
    case 0xFFFF0000: return 'r';
    case 0xFF00FF00: return 'g';
    case 0xFF0000FF: return 'b';
    default: return '+';
  }
}

}  // namespace

Sketch SketchOf(const GraphicsPort& port) {
  // In device pixels: a port of 40 by 80 at ratio 1.5 gives 60 strings of 120 characters.
  const LongPoint size = port.ToDevice(port.PortRect()).Size();
  const PixelMapReader reader(port.GetPortPixMap());
  std::vector<platform::Pixel> row(size_t(size.h));
  Sketch sketch;
  for (int32_t v = 0; v < size.v; ++v) {
    reader.Read({v, 0}, row);
    std::ranges::transform(row, std::back_inserter(sketch.emplace_back()), CharacterOf);
  }
  return sketch;
}

Paper::Paper(LongPoint size, double ratio)
    : OffscreenPort(LongRect::OfSize(size), platform::DeviceGrid(ratio)) {
  SetBackColorRGB(*this, kWhiteColor);
  // Erasing takes the background colour, so that must be set before.
  EraseRectToBackColor(*this, PortRect());
}
