#pragma once

#include "paint/strokes/paint_sources.h"
#include "paint/strokes/painter.h"

// Dabs only raise the stroke's coverage. Each tile that they touch is then made afresh: what it was at the
// press, with the source laid over it through the coverage. So a stroke never darkens where it crosses
// itself.
std::unique_ptr<TPainter> NewCoveragePainter(const StrokeCanvas& canvas, BlendMode mode, PaintSource source);

// The same with a colour that changes from dab to dab. Not for bitmaps. `colorOf` runs on any thread.
std::unique_ptr<TPainter> NewMixingPainter(const StrokeCanvas& canvas, BlendMode mode,
                                           std::function<ChannelValues(const Dab&)> colorOf);
