#pragma once

#include "document/formats/resource_blocks.h"

class TDiskFile;
class TImageDocument;

// Gives a new document the first image of the file. It goes through the file from its start, line by line,
// which only does for the files of this family of programs: others fail with kErrForeignPdf, or with
// kErrSeveralPdfPages.
ImageResourceBlocks ReadPDFImage(TImageDocument& document, TDiskFile& file);
