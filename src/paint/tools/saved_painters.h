#pragma once

#include "paint/strokes/painter.h"

class TImageDocument;

// Painters that take from the photo as it is in its file. Both fail as LoadSavedVersion does.

// Brings its pixels back, with their transparency, unless the mode is another than the normal one.
PainterFactory RevertPainter(TImageDocument& document, BlendMode mode = BlendMode::kNormal);
// Paints each dab in the colour that it has under the dab's middle. Not for bitmaps.
PainterFactory SavedColorPainter(TImageDocument& document, BlendMode mode);
