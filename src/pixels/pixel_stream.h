#pragma once

#include "pixels/pixel_buffer.h"

class TByteReader;
class TByteWriter;

// A channel inside a file of settings: its bounds and depth, then bands of rows, each packed if that saves
// room. For small images: a band is in memory as a whole.

void WriteToStream(const TPixelBuffer& buffer, TByteWriter& writer);
// The stream must hold the buffer's bounds and depth. A failure may leave the buffer partly read.
void ReadFromStream(TPixelBuffer& buffer, TByteReader& reader);
