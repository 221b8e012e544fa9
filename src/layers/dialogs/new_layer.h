#pragma once

class Features;
class TImageView;

// Alt usually spares the user the dialog.
enum class Asking { kWithDialog, kWithoutDialog };

// These post their command; Cancel fails silently.

// An empty layer above the target, or else the floating image becomes one.
void PostNewLayer(TImageView& view, Asking asking);
// The background, or a flat image, becomes a layer like any other.
void PostLayerFromBackground(TImageView& view);

void InstallNewLayer(Features& features);
