#pragma once

#include "document/formats/resource_blocks.h"

class TDiskFile;
class TImageDocument;

// For an RGB image. The order of objects and lines is what ReadPDFImage needs.
void WritePDFImage(const TImageDocument& document, const ImageResourceBlocks& blocks, TDiskFile& file);
