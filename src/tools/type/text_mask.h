#pragma once

#include "foundation/geometry/real_geometry.h"
#include "pixels/masks/mask_source.h"
#include "tools/type/type_settings.h"

// The settings' text in a photo of so many pixels to a point. `origin` lies on the first line's baseline; or,
// if the lines run downwards, in the middle of the first, and the others follow to its left. Cancels silently
// when there is no ink. The bounds are cut, around their middle, to those of the largest image.
MaskSourceRef NewTextMaskSource(const TypeSettings& settings, double pixelsPerPoint, RealPoint origin);
