#pragma once

#include <vector>

#include "foundation/geometry/cubic_curves.h"
#include "graphics/paths/edge_buffer.h"
#include "graphics/paths/mask_port.h"

// Appends at most 128 points that follow the curve to about a pixel, without its start. A part whose ends lie
// beside `clip`, which is in subpixels, becomes one line: so the curve must not turn back on either axis.
void FlattenCurve(const CubicSegment& curve, const LongRect& clip, std::vector<LongPoint>& points);

// Any curve, in the image's subpixels.
void FrameCurve(MaskPort& port, const LongRect& clip, const CubicSegment& curve);
void AddCurveEdges(EdgeBuffer& edges, const CubicSegment& curve);
