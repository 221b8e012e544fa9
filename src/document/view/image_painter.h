#pragma once

#include <deque>
#include <vector>

#include "document/view/reduced_layers.h"
#include "document/view/stand_in.h"
#include "platform/image.h"

class TImageDocument;

struct ShownImage {
  const TImageDocument& document;
  ChannelMask channels = 0;
  int magnification = 1;
  std::vector<ImagePart> parts = {};  // these take the document's place
};

// Turns a document into the screen's pixels, for a view or for a picture in memory. Keep it from paint to
// paint: it holds the reduced layers.
class ImagePainter {
public:
  // `area` lies in the magnified image, in which `corner` is the place of the top left pixel of `to`.
  void Paint(const ShownImage& shown, Region area, platform::Image& to, LongPoint corner);

private:
  ReducedLayers reducedDocument_;
  std::deque<ReducedLayers> reducedParts_;
};
