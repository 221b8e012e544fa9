#pragma once

#include <optional>

#include "core/geometry.h"

class TImageData;
class TImageView;

// Inside the edges; or on any selected pixel, where the selection is too faint to have edges.
bool PointInSelection(const TImageView& view, LongPoint viewPoint);

// The layer that adds most to what is seen of a pixel. None in a flat image, and where all are clear.
std::optional<int> PickLayerAt(const TImageData& image, LongPoint pixel);
std::optional<int> PickLayerAt(const TImageView& view, LongPoint viewPoint);
