#pragma once

#include <memory>

#include "commands/base/image_command.h"
#include "compositing/blend_settings.h"
#include "core/geometry.h"
#include "document/image/paint_colors.h"
#include "tools/fill/gradient_tables.h"

struct Gradient {
  // Pixels of the image. A radial one has its centre at the start.
  LongPoint start;
  LongPoint end;
  GradientSettings settings = {};
  ColorPair colors = PaintColors().Current();
};

// Over what is selected, or everything. Raises what CheckCanFillWithGradient does.
std::unique_ptr<TImageCommand> NewGradientFillCommand(TImageView& view, const Gradient& gradient,
                                                      const ToolBlendState& blend = {});
void CheckCanFillWithGradient(const TImageView& view);

// Settings store these numbers.
enum class GradientDirection {
  kOutward = 1,
  kInward,  // has the points of kOutward: the caller exchanges the colours
  kRightward,
  kLeftward,
  kFromTopLeft,
  kFromBottomLeft,
  kDownward,
  kUpward,
};

// Across the rectangle around the selection, or else the image; with the paint colours and plain settings.
Gradient PresetGradient(const TImageDocument& document, GradientDirection direction);
