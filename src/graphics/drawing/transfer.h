#pragma once

// Pixels on their way into a port.

#include "core/geometry.h"
#include "core/region.h"
#include "graphics/ports/pixel_map.h"
#include "graphics/ports/port.h"

// How the bits of a source colour meet those of the destination.
enum class TransferMode {
  kCopy = 0,
  kOr = 1,
  kXor = 2,
  kBic = 3,  // destination AND NOT source
  kAnd = 7,
  kWhite = 27,
  kOver,  // by the source's alpha, which all other modes ignore
};

enum class Stretch {
  kNearest,   // pixels are repeated or left out
  kHalftone,  // each pixel is the average of the area that it covers
};

struct TransferOptions {
  TransferMode mode = TransferMode::kCopy;
  Stretch stretch = Stretch::kNearest;
  const Region* mask = nullptr;  // a further clip, in the port's coordinates
};

// `from` is stretched to `to`; whatever of it lies outside the source is not drawn. The source may be the
// port itself.
void CopyPixelsBetweenMaps(GraphicsPort& port, const PixelMapRecord& source, const LongRect& from,
                           const LongRect& to, const TransferOptions& options = {});

// The source shows where the mask is white (a 1 in a bitmap), and in part where it is grey.
void CopyPixelsWithMask(GraphicsPort& port, const PixelMapRecord& source, const LongRect& from,
                        const PixelMapRecord& mask, const LongRect& maskFrom, const LongRect& to);
