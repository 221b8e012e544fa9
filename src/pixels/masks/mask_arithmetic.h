#pragma once

#include <optional>

#include "pixels/pixel_buffer.h"
#include "pixels/rows/coverage_rows.h"

// The product of two 8-bit channels, each and the result perhaps inverted, as far as `rect` lies inside all
// three. The result may be one of the two. Fills the progress step that is open, and Escape cancels.
void MultiplyChannels(const TPixelBuffer& first, const TPixelBuffer& second, TPixelBuffer& result,
                      const LongRect& rect, rows::Inversions inversions = {});

// Whether all pixels that show at all have the same value: that one, or else any, which it then is.
bool HasOneValueWhereCovered(const TPixelBuffer& colors, const TPixelBuffer& coverage,
                             std::optional<uint8_t>& value);
