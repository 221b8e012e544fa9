#pragma once

#include <cstdint>

class Features;
class TImageView;

// Asks for the target layer's name and blending, with the photo following, and posts the change if there is
// one. Cancel fails silently. Not for a flat image.
void PostLayerOptionsCommand(TImageView& view);
// Without asking; nothing if the layer has that opacity already.
void PostLayerOpacityChange(TImageView& view, int index, uint8_t opacity);

void InstallLayerOptions(Features& features);
