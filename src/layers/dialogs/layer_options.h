#pragma once

class Features;
class TImageView;

// Asks for the target layer's name and blending, with the photo following, and posts the change if there is
// one. Cancel fails silently. Not for a flat image.
void PostLayerOptionsCommand(TImageView& view);

void InstallLayerOptions(Features& features);
