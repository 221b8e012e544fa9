#pragma once

#include "print/postscript/postscript_image.h"
#include "print/postscript/postscript_output.h"

// Draws the image from the origin to `size`, on any PostScript device. Shows progress, and Escape cancels.
void WritePostScriptImage(TPostScriptOutput& output, const PostScriptImage& image, SizeInPoints size);

// Only the data of an image with a JPEG encoding: ASCII85 text, with its end mark.
void WriteJpegAsText(TByteWriter& writer, const PostScriptImage& image);
