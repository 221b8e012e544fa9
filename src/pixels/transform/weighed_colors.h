#pragma once

#include <functional>

#include "pixels/pixel_buffer.h"

// Fills `to`. Beyond the source, the outermost pixels repeat.
using ChannelTransform = std::function<void(const TPixelBuffer& from, TPixelBuffer& to)>;

// Runs a transform that mixes neighbouring pixels on a colour channel of a see-through picture. Each pixel
// counts by its coverage, so that what is hidden tints nothing, and what is half clear little. Where nothing
// shows, the result is 255. Without a coverage it just runs the transform.
void TransformWeighed(const TPixelBuffer& from, const PixelBufferRef& coverage, TPixelBuffer& to,
                      const ChannelTransform& transform);
