#pragma once

// BMP in a file or in memory. Reading fills the progress step that is open, and Escape cancels. Silent
// writing needs nothing of the application.

#include "formats/raster/raster.h"

class TByteReader;
class TByteWriter;

// These start at the reader's position, with the file header.
bool StartsAsBMP(TByteReader& reader);
// 1 to 32 bits; plain, in runs or in bit fields, which may hold transparency. A table of black and white
// gives a bitmap and one of greys a grey picture. Nothing in it is believed unchecked.
Raster ReadBMP(TByteReader& reader, int64_t mostPixels = kAnyPixelCount);

// With 1, 8 or 24 bits. It has no transparency, so give it a flattened picture.
void WriteBMP(const Raster& raster, TByteWriter& writer, Progress progress = Progress::kShown);
