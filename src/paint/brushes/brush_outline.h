#pragma once

#include "foundation/geometry/real_geometry.h"

class Features;
class TImageView;

// The circle that stands in for the cursor, as large as the brush. Places and diameters are the image's.

// False when it would be too small to be seen: the caller then sets a cursor.
bool ShowBrushOutlineCursor(TImageView& view, RealPoint centre, int diameter);
// Only if it is shown.
void MoveBrushOutlineCursor(RealPoint centre);
void HideBrushOutlineCursor();

// Hides it when the pointer leaves its view.
void InstallBrushOutline(Features& features);
