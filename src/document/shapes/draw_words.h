#pragma once

// A photo's words as pixels, sharp at any size. All of it is for the main thread.

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>

#include "document/image/layer.h"
#include "foundation/geometry/real_geometry.h"
#include "platform/image.h"

class TImageDocument;
class TPath;
class TPathList;

// The eye of the Layers palette. Hidden words are left out of all that makes pixels of them, as a hidden
// layer is. It is no change of the photo, and no file keeps it.
bool AreWordsShown(const TImageDocument& document);
void SetWordsShown(TImageDocument& document, bool shown);
// Null when there are none.
std::shared_ptr<const TPathList> ShownPaths(const TImageDocument& document);

bool HasTextItems(const TImageDocument& document);
// The pixels that a shape of the document may touch, also beyond the canvas.
LongRect PixelBoundsOf(const TPath& path, const TImageDocument& document);

// Opaque pixels of 8 bits that show a part of a photo.
struct TextBand {
  std::array<uint8_t*, 3> rgb = {};  // the top left samples; a grey band has only the first
  ptrdiff_t step = 1;                // from a sample to its neighbour
  ptrdiff_t rowBytes = 0;
  LongRect place;           // of the band in the zoomed photo
  RealPoint zoom = {1, 1};  // the band's pixels for each of the photo's
};

// In colours that the photo's mode has.
void DrawRealTextItems(const TImageDocument& document, const TextBand& band);
// The same for `area` of an image whose device pixel 0, 0 lies at `corner` of the zoomed photo.
void DrawRealTextItems(const TImageDocument& document, platform::Image& image, const LongRect& area,
                       LongPoint corner, RealPoint zoom);

// A layer for this photo that shows these words of it, be they shown or not. Escape cancels.
LayerRef NewLayerOfWords(const TImageDocument& document, const TPathList& words);

// Without shapes, and as it looks: a flat photo has the words painted in, one with layers has them in a new
// top layer. What stands in a page's empty places for photos is left out. Null when it has no words at all.
// It costs by the words, and Escape cancels.
std::unique_ptr<TImageDocument> CopyWithWordsAsPixels(const TImageDocument& document);
