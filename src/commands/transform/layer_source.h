#pragma once

#include "commands/transform/quad.h"
#include "document/image/layer.h"

// Where the corners of a source go when a layer with these bounds goes to those corners. Nothing if it can't
// follow, as beyond the horizon.
std::optional<RealQuad> CornersOfSource(const LayerSource& source, const LongRect& layerBounds,
                                        const RealQuad& corners);

// The source of a layer, with its corners where they go when the layer's bounds go to these. If there is
// none, or it can't follow, the layer's present pixels become it. It needs an alternate set.
LayerSource ReshapedSource(const TLayer& layer, const RealQuad& corners);

// Gives a layer with transparency the pixels of the source as they look on its corners, and lets it keep the
// source. Shows progress.
void ShowSource(TLayer& layer, const LayerSource& source, ImageMode mode);
