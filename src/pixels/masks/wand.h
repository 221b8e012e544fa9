#pragma once

#include "pixels/masks/color_range.h"
#include "pixels/masks/mask_source.h"

struct WandOptions {
  int tolerance = 0;
  // The share of the sample that is ignored at each end of every histogram.
  int trimPercent = 0;
  AntiAlias antiAlias = AntiAlias::kNo;
  // Only what is connected to the sample, side to side.
  bool isContiguous = true;
};

// These read the sample at once, and keep the image as it is now. Without a sample they cancel silently.

// All that looks like the pixels of `seed`.
MaskSourceRef NewWandMask(const SampledImage& image, const LongRect& seed, const WandOptions& options);
// All that looks like the selected pixels. Without a mask the whole rectangle is selected.
MaskSourceRef NewSimilarMaskFromSelection(const SampledImage& image, const LongRect& rect,
                                          const TPixelBuffer* mask, const WandOptions& options);
