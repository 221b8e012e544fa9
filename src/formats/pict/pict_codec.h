#pragma once

// A PICT picture that is made of pixels, from the stream's position on and without the 512 bytes that stand
// before it in a file. Both directions fill the progress step that is open, and Escape cancels.

#include <cstdint>

class FieldExchange;
class TByteReader;
class TByteWriter;
class TImageDocument;

struct PICTOptions {
  // These two only have their place in the preferences: no packed picture is read or written.
  bool jpeg = false;
  int32_t jpegQuality = 768;
  int rgbDepth = 32;  // or 16
  int greyDepth = 8;  // or 2 or 4

  void Exchange(FieldExchange& fields);
};

bool StartsAsPICT(TByteReader& reader);
// Answers the bits in a pixel. Asks the user before it reads a picture that lacks its version.
int ReadPICT(TImageDocument& document, TByteReader& reader);

// The colours, and the first alpha channel of an RGB photo.
int CountPICTChannels(const TImageDocument& document);
// A bitmap, grey, indexed or RGB photo of up to 8 bits, as it looks.
void WritePICT(const TImageDocument& document, TByteWriter& writer, const PICTOptions& options);
