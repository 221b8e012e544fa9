#pragma once

#include "text/items/real_text_item.h"

// Words that are too long for the photo, or for the side of a card on which they stand, get more lines, and
// smaller letters if that is not enough. `place` is where they were, in pixels: words that reached over the
// edge stay as they are. New ones have an empty place, which will be their middle.
TextItemRef FittedToSide(TextItemRef words, const LongRect& place, const TImageDocument& document);
