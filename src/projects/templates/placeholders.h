#pragma once

#include "document/image/layer.h"
#include "projects/templates/template_items.h"

// An empty place for a photo, which shows its prompt. It is not in the document yet.
LayerRef NewPlaceholderLayer(const TImageDocument& document, const TPhotoPlaceholderItem& item);

// Gives the layer new channels, which hold nothing but the prompt of its placement, as large as fits.
void RenderPlaceholderPrompt(TLayer& layer, const TImageDocument& document);
