#pragma once

#include "pixels/masks/color_range.h"

class TImageView;

enum class SampledLayers { kTarget, kMerged };

// What a tool that goes by colour looks at: the target channels that are shown, or else all that are.
SampledImage SampledImageOf(const TImageView& view, SampledLayers layers);
