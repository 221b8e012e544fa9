#pragma once

#include "core/geometry.h"
#include "pixels/channel_mask.h"

// Whatever shows an image document. None of these may fail, so they should only note what is to be redrawn.
class ImageListener {
public:
  // The pixels of these channels are different inside the rectangle, which lies within the image.
  virtual void ImageAreaChanged(ChannelMask channels, const LongRect& area) = 0;
  // The document has other image data or channels: any buffer may be new, and size, mode and channels may
  // differ.
  virtual void ImageReplaced(const LongRect& oldBounds) = 0;
  virtual void DocumentTitleChanged() = 0;

protected:
  ~ImageListener() = default;
};
