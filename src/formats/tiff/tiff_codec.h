#pragma once

// TIFF in a file or in memory, from the stream's position on. Both directions work on all cores, fill the
// progress step that is open, and Escape cancels.

#include "document/formats/photo_details.h"
#include "document/formats/resource_blocks.h"
#include "formats/raster/raster.h"
#include "foundation/streams/byte_order.h"

class FieldExchange;
class TByteReader;
class TByteWriter;
class TImageDocument;

struct TIFFOptions {
  ByteOrder order = ByteOrder::kLittleEndian;
  bool lzw = false;

  void Exchange(FieldExchange& fields);

  friend bool operator==(const TIFFOptions&, const TIFFOptions&) = default;
};

// What a file had beside what the document got.
struct TIFFContents {
  TIFFOptions options;
  ImageResourceBlocks blocks;
  bool hadTooManyChannels = false;
};

// The first picture, upright; of an EPS file with a binary header, its preview. It shows no alert: CMYK and
// Lab fail with kErrTiffModeNotOpened.
TIFFContents ReadTIFFImage(TImageDocument& document, TByteReader& reader,
                           int64_t mostPixels = kAnyPixelCount);

// A photo of one plain layer that is see-through somewhere. Any other layers are laid on white.
bool IsSavedWithTransparency(const TImageDocument& document);
// The photo as it looks, and its alpha channels. What is wholly see-through is written as white. The stream
// is left at the end.
void WriteTIFFImage(const TIFFOptions& options, const TImageDocument& document, TByteWriter& writer,
                    const ImageResourceBlocks& blocks = {}, const PhotoDetails& details = {});
