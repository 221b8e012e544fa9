#pragma once

#include <memory>
#include <string>

#include "core/geometry.h"

class Features;
class TImageDocument;
class TImageView;

// In a window of its own. An empty title gives the proposed one.
void ShowAsNewPhoto(std::unique_ptr<TImageDocument> document, const std::string& title);

// Posts a copy of the layer, right above it, without a dialog.
void DuplicateLayer(TImageView& view, int index, LongPoint offset = {});
// Asks for the name of the target layer's copy and for the photo that gets it, which may be a new one.
void DuplicateLayerWithDialog(TImageView& view);

// The menu items Duplicate Photo and Duplicate Layer.
void InstallDuplicate(Features& features);
