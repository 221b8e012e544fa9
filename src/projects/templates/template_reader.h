#pragma once

#include <optional>

#include "core/signal.h"
#include "document/image/layer.h"
#include "projects/templates/template_data.h"
#include "projects/templates/template_items.h"

// Pixels per inch of a new project: "TemplateRes" of the settings, from 72 to 240.
int GetTemplateResolution();

// Gives a new document all that the drawings hold: a white background, a layer for each photo and for the
// artwork, words, panels and its sheet. It needs fonts, but no window.
void ReadTemplate(TImageDocument& document, const TemplateDataRef& data, std::optional<int> year = {});

// The whole of the drawings, stretched over the document. It is not in the document yet.
LayerRef NewArtworkLayer(const TImageDocument& document, const TemplateDataRef& data,
                         const TArtworkLayerItem& item);

// A drawing was read that has no tags, and so no place for a photo.
Signal<>& TemplateHadNoTags();
