#pragma once

#include <cstdint>
#include <memory>

#include "pixels/rows/plane.h"

// Memory for one step of work on one piece of an image. It does not count against the budget, so its size
// must not grow with the image's: see TFlatPixelBuffer for that. Its samples start undefined.
class ScratchPlane {
public:
  // `margin` more samples lie on every side of the block.
  explicit ScratchPlane(LongPoint size, LongPoint margin = {})
      : margin_(margin),
        rowStep_(size.h + 2 * margin.h),
        bytes_(std::make_unique_for_overwrite<uint8_t[]>(rowStep_ * (size.v + 2 * margin.v))) {}

  Plane Samples() const { return WithMargin().From(margin_); }
  Plane WithMargin() const { return {bytes_.get(), rowStep_}; }

private:
  LongPoint margin_;
  ptrdiff_t rowStep_;
  std::unique_ptr<uint8_t[]> bytes_;
};
