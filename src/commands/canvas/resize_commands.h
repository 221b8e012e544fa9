#pragma once

#include <memory>

#include "commands/base/image_command.h"
#include "core/fixed_point.h"
#include "core/geometry.h"
#include "document/print_records/halftone_screen.h"

struct ImageSize {
  static ImageSize Of(const TImageDocument& document);

  LongPoint pixels;
  Fixed resolution = 0;  // pixels per inch, whatever the unit that it is shown in
  DensityUnit resolutionUnit = DensityUnit::kPerInch;

  friend bool operator==(const ImageSize&, const ImageSize&) = default;
};

// Scales every layer and channel. Null when the photo has that size already.
std::unique_ptr<TImageCommand> NewResizeCommand(TImageDocument& document, const ImageSize& size);

// Where the photo lies on its new canvas, in reading order.
enum class Anchor { kTopLeft, kTop, kTopRight, kLeft, kMiddle, kRight, kBottomLeft, kBottom, kBottomRight };

// Adds a margin, in the background colour or transparent, or cuts one off. Null when the size stays.
std::unique_ptr<TImageCommand> NewCanvasSizeCommand(TImageDocument& document, LongPoint size, Anchor anchor);
