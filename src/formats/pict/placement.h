#pragma once

#include "formats/pict/pixel_map.h"

namespace pict {

// Where the pixels of each opcode go. A picture's frame may count coarser units than its pixels: the first
// opcode tells how much coarser, and so how large the image is. No pixel is ever scaled.
class PICTPlacement {
public:
  // Of the first opcode. All of them fail with kErrPictContent for what does not fit.
  PICTPlacement(const LongRect& frame, const PixelMap& map, const LongRect& source,
                const LongRect& destination);

  LongPoint ImageSize() const { return imageSize_; }
  // For a picture that does not say it.
  Fixed Resolution() const;

  // For each opcode in turn: the part of the image that gets the source, from its top left corner on. It may
  // have no rows.
  LongRect Place(LongRect source, LongRect destination);

private:
  LongRect FromFrame(const LongRect& source, const LongRect& destination) const;

  LongPoint origin_;
  LongPoint imageSize_;
  double horizontalFactor_ = 1;
  double verticalFactor_ = 1;
  int rowOffset_ = 0;  // where the previous band ended
};

}  // namespace pict
