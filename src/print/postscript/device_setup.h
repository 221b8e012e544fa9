#pragma once

// The parts of the prologue that say how the device is to turn values into ink. They use `level2`, `negative`
// and, for colour, `band`.

#include "print/postscript/postscript_image.h"
#include "print/postscript/postscript_output.h"

// Nothing where the document leaves the screens to the printer.
void WriteScreenProcs(TPostScriptOutput& output, const PostScriptImage& image);
// Nothing unless the document has a dot range of its own.
void WriteTransfer(TPostScriptOutput& output, const PostScriptImage& image);
void WriteColourSpace(TPostScriptOutput& output, const PostScriptImage& image);
