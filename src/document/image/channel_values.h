#pragma once

#include <cstdint>
#include <optional>

#include "document/image/paint_colors.h"
#include "pixels/channel_mask.h"

class TImageData;
class TImageDocument;

// From colours to the values of a document's channels, and back. `edited` are the channels that are worked on
// together: a single one of several colour channels counts as a grey image.

uint8_t ColorChannelValue(const TImageDocument& document, const ColorSpec& color, ChannelMask edited,
                          int slot);
// What is empty in the target layer.
uint8_t DefaultFillValue(const TImageDocument& document, int slot);
// What is opaque in the transparency, hidden in a layer mask and selected in an alpha channel.
uint8_t MaskFillValue(const TImageDocument& document, int slot);
// What is left where a selection is cleared or lifted: emptiness if the layer can have it, else the
// background colour.
uint8_t FillValueForSelection(const TImageDocument& document, ChannelMask edited, int slot);

struct ColorSample {
  ColorSpec color;
  std::optional<uint8_t> alpha = {};  // nothing where the image has no transparency
};

// The mean of the merged image's channels in a rectangle. Nothing where that is wholly transparent, or
// outside.
std::optional<ColorSample> SampleAverageColor(const TImageDocument& document, const LongRect& rect,
                                              ChannelMask channels);
// The same of an image that stands in for the document's.
std::optional<ColorSample> SampleAverageColor(const TImageDocument& document, const TImageData& image,
                                              const LongRect& rect, ChannelMask channels);
