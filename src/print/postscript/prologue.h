#pragma once

#include "print/postscript/postscript_image.h"
#include "print/postscript/postscript_output.h"

// All that comes before the data. It opens a dictionary and saves the graphics state, defines `beginimage`,
// and leaves the image's dictionary on the stack for that.
void WritePrologue(TPostScriptOutput& output, const PostScriptImage& image, SizeInPoints size);
