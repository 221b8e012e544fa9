#pragma once

#include <span>

#include "print/job/print_document.h"
#include "print/job/printer_device.h"

enum class PrintTones {
  kColors,
  kGreys,
  kDots,  // black and white, by the photo's halftone screen
};

struct BandRequest {
  LongRect sourceRect;
  LongPoint size;  // in pixels, as the device gets it
  PrintTones tones = PrintTones::kColors;
  bool isNegative = false;
  int dotsPerInch = 0;  // for kDots
};

// Sends a rectangle of the photo as it looks on white, with its words drawn sharp at that size, as one map.
// Fills the progress step that is open.
void PrintImage(const TImageDocument& document, const BandRequest& request, std::span<const MapPlace> places,
                MapTaker& device, const PrintPoll& poll);
