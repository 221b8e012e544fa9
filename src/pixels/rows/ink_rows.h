#pragma once

#include "pixels/rows/convert_rows.h"

// The formula of ColorSpec, in place: 255 is no ink, and black takes over all that the three have in common.
// The samples of a row lie side by side.
namespace rows {

void SeparateInks(const ColorPlanes& colors, Plane black, LongPoint size);
void CombineInks(const ColorPlanes& inks, ConstPlane black, LongPoint size);

}  // namespace rows
