#pragma once

#include <cstdint>
#include <optional>

#include "core/geometry.h"
#include "document/image/channel_values.h"

class TImageView;

// Colours as the target channels of a view make them. Points are the view's.

uint8_t ForegroundValue(const TImageView& view, int slot);
uint8_t BackgroundValue(const TImageView& view, int slot);
uint8_t FillValueForSelection(const TImageView& view, int slot);
// What painting with the colour would look like: the nearest of an indexed image's, or grey where the target
// has no colours.
ColorSpec DisplayedColor(const TImageView& view, const ColorSpec& color);

// The image pixels that the eyedropper takes the mean of. Nothing outside the image.
std::optional<LongRect> PointToImageArea(const TImageView& view, LongPoint point);
// Nothing outside the image, and where it is clear.
std::optional<ColorSample> SampleColor(const TImageView& view, LongPoint point);
// What a filter that is being tried would make of it. Nothing while there is no preview.
std::optional<ColorSample> SamplePreviewedColor(const TImageView& view, LongPoint point);
