#pragma once

#include <array>
#include <vector>

#include "paint/strokes/painter.h"
#include "pixels/neighbourhood/engine.h"

class TImageData;
class TImageView;

// What painters lay on. Each has the slots of the canvas, and perhaps a transparency.

using ChannelValues = std::array<uint8_t, kChannelSlots>;

// For each of the view's target channels, as by one of view_colors.h.
ChannelValues ValuesOfTargets(const TImageView& view, uint8_t (*valueOf)(const TImageView& view, int slot));
// All that are there but the transparency.
std::vector<int> ColorSlotsOf(const ChannelSet& channels);
// Without what the canvas has no use for. The transparency stays if all of `layerColors` are painted.
ChannelSet ChannelsFor(const StrokeCanvas& canvas, ChannelSet channels, ChannelMask layerColors);

PaintSource FixedSource(ChannelSet channels);
PaintSource ColorSource(const StrokeCanvas& canvas, const ChannelValues& color);
// A layer of the image, or kMergedLayer, as it is now. Only what is asked for is merged.
PaintSource ImageSource(const StrokeCanvas& canvas, const TImageData& image, int layer);
PaintSource MovedSource(PaintSource source, LongPoint offset);
// Each tile is filtered once, when it is first asked for. What is transparent lends no colour.
PaintSource FilteredSource(const StrokeCanvas& canvas, PaintSource source, Kernel kernel);
