#pragma once

#include "document/image/image_properties.h"
#include "pixels/rows/plane.h"

class TImageDocument;

// The default one unless it is a CMYK image whose file gave another.
DotRange DotRangeOf(const TImageDocument& document);

// For each value of an ink in the one range, the value that looks the same in the other.
MapTable TableBetweenDotRanges(DotRange from, DotRange to);
