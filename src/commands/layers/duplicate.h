#pragma once

#include "core/geometry.h"

class Features;
class TImageView;

// Posts a copy of the layer, right above it, without a dialog.
void DuplicateLayer(TImageView& view, int index, LongPoint offset = {});
// Asks for the name of the target layer's copy and for the photo that gets it, which may be a new one.
void DuplicateLayerWithDialog(TImageView& view);

// The menu items Duplicate Photo and Duplicate Layer.
void InstallDuplicate(Features& features);
