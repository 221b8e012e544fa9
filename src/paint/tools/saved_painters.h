#pragma once

#include "paint/strokes/painter.h"

class TImageView;

// Painters that take from the photo as it is in its file. Both fail as SavedChannels does.

// Brings its pixels back, with their transparency, unless the mode is another than the normal one.
PainterFactory RevertPainter(const TImageView& view, BlendMode mode = BlendMode::kNormal);
// Paints each dab in the colour that it has under the dab's middle. Not for bitmaps.
PainterFactory SavedColorPainter(const TImageView& view, BlendMode mode);
