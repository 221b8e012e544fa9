#pragma once

#include "formats/eps/eps_header.h"

class TImageDocument;

// Gives a new document the pixels that follow the current line. Answers the section of image resources that
// JPEG data may hold. Nothing is allocated for a file that is too short for the size it claims.
std::vector<uint8_t> ReadPixelData(EPSLineReader& lines, const EPSImageData& image, TImageDocument& document);
