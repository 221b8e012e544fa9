#pragma once

// PNG in a file or in memory. Reading fills the progress step that is open, and Escape cancels. Silent
// writing needs nothing of the application.

#include "formats/raster/raster.h"

class TByteReader;
class TByteWriter;

// These start at the reader's position.
bool StartsAsPNG(TByteReader& reader);
bool IsAnimatedPNG(TByteReader& reader);
// Every kind of PNG; of an animation the still picture. Nothing in it is believed unchecked.
Raster ReadPNG(TByteReader& reader, int64_t mostPixels = kAnyPixelCount);

// On all cores. What is wholly see-through is written as white, so that nothing erased leaves the house.
void WritePNG(const Raster& raster, TByteWriter& writer, Progress progress = Progress::kShown);
