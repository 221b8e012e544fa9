#pragma once

#include "pixels/rows/plane.h"

namespace rows {

// Takes the result back towards the original, as far as the mask is not 255.
void RestoreOutsideMask(ConstPlane original, Plane result, ConstPlane mask, LongPoint size);
// Only where it is 0.
void RestoreWhereEmpty(ConstPlane original, Plane result, ConstPlane mask, LongPoint size);

}  // namespace rows
