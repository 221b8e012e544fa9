#pragma once

#include <deque>
#include <vector>

#include "core/region.h"
#include "document/image/image_data.h"
#include "document/view/reduced_layers.h"
#include "platform/image.h"

class TImageDocument;

// An image with the document's kinds of channels, shown in place of a part of the document's.
struct ImagePart {
  // At the document's size, or reduced: then its pixel v, h stands for the block that starts at v, h times
  // `reduction`. Layers are merged by the view.
  ImageDataRef image;
  int reduction = 1;
  Region area;  // in the document's pixels
};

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
