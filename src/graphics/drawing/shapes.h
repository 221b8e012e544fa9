#pragma once

// Shapes as regions. Only the part inside `limit` is worked out, so a shape may be far larger than a port.

#include <span>

#include "core/geometry.h"
#include "core/region.h"

// What a nib of this size covers on its way between two points; the same in both directions.
Region LineRegion(LongPoint from, LongPoint to, LongPoint nib, const LongRect& limit);

// The pixels whose centres lie in the oval that touches all sides of `rect`.
Region OvalRegion(const LongRect& rect, const LongRect& limit);
// What a nib covers on its way round the inside of that oval.
Region OvalOutline(const LongRect& rect, LongPoint nib, const LongRect& limit);

// The pixels whose centres the outline winds around. The last corner is joined to the first.
Region PolygonRegion(std::span<const LongPoint> corners);

// The rim of a region, inside it: `thickness.v` along its tops and bottoms, `thickness.h` along its sides.
// With platform::ShowOverlay it makes the outline of a drag that crosses windows.
Region RegionOutline(const Region& region, LongPoint thickness = {1, 1});
