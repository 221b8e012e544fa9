#pragma once

#include "document/formats/resource_blocks.h"
#include "formats/eps/eps_options.h"
#include "print/postscript/postscript_output.h"

class TDiskFile;

// The options must suit the document's mode. Plates lie beside the file; old ones are asked about, and only
// replaced when everything has been written.
void WriteEPSFile(const TImageDocument& document, const EPSOptions& options,
                  const ImageResourceBlocks& blocks, TDiskFile& file);

// As comments, for EPSLineReader::ReadResources.
void WriteResourceComments(TPostScriptOutput& output, const ImageResourceBlocks& blocks);
