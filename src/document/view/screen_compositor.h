#pragma once

#include "document/view/display_setup.h"
#include "pixels/rows/pixel_plane.h"

// Makes the screen's pixels for `area`, a part of the magnified image, on all cores. `to` points at the top
// left one. Enlarging repeats pixels. Reducing takes the mean of each block: picking one pixel of it would
// give a photo jagged edges and moiré. A pixel does not depend on the area that it is asked for in.
void CompositeForScreen(const DisplaySetup& setup, int magnification, const LongRect& area, PixelPlane to);
