#pragma once

#include <cstdint>
#include <span>

#include "core/geometry.h"
#include "graphics/colors/color_spec.h"

// Where a picture is stretched to, in dots.
struct MapPlace {
  LongRect rect;
  bool flipsAcross = false;
  bool flipsDown = false;

  friend bool operator==(const MapPlace&, const MapPlace&) = default;
};

// Takes pictures, one after the other.
class MapTaker {
public:
  virtual ~MapTaker() = default;

  // Each pixel is one byte (grey) or three (red, green, blue).
  virtual void BeginMap(LongPoint size, int bytesPerPixel) = 0;
  // Whole rows, from the top. It may write into them.
  virtual void AddRows(std::span<uint8_t> rows) = 0;
  virtual void EndMap(std::span<const MapPlace> places) = 0;
};

// Takes the pages of one job, for a PrinterPage that it knows. Nothing shows outside what can be printed on.
// Destroying it abandons all that it has not yet handed over.
class PrinterDevice : public MapTaker {
public:
  virtual void BeginPage() = 0;
  virtual void Fill(const LongRect& rect, RGB8 color) = 0;
  virtual void EndPage() = 0;
  virtual void EndJob() = 0;
};
