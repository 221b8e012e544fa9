#pragma once

#include <optional>

#include "paint/strokes/paint_sources.h"
#include "paint/strokes/painter.h"

struct Smudging {
  BlendMode mode = BlendMode::kNormal;
  int diameter = 1;    // of the largest dab
  PaintSource pickUp;  // the pixels as they are now, with all that the stroke has done
  std::optional<ChannelValues> startColor = {};
};

// A finger that carries a patch of pixels along. At each dab it keeps as much of them as the dab's flow and
// limit say, picks up the rest, and lays the mixture down through the tip.
std::unique_ptr<TPainter> NewSmudgePainter(const StrokeCanvas& canvas, Smudging smudging);
