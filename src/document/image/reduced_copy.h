#pragma once

#include "document/image/image_data.h"

// Small stand-ins for views and previews. They have 8 bits, and lie in reduced coordinates: pixel n stands
// for the block that begins at n times the factor, whatever rectangle is asked for.

struct Reduction {
  enum Method { kMean, kFirstOfBlock };

  int factor = 1;
  Method method = kMean;  // the mean is what a view shows; the other is quicker, and right for indexes
};

// Of all blocks that the rectangle touches.
LongRect ReducedRect(const LongRect& rect, int factor);

// The part of the channel under `rect`. Null for a null channel, and where they do not meet.
PixelBufferRef ReduceChannel(const PixelBufferRef& channel, const LongRect& rect, Reduction reduction);
ChannelSet ReduceChannels(ChannelSet channels, const LongRect& rect, Reduction reduction);

// With all layers, the target and what floats; hidden layers other than the target are left blank. A bitmap
// becomes grey. `rect` must meet the image.
ImageDataRef MakeReducedCopy(const TImageData& image, const LongRect& rect, Reduction reduction);
