#pragma once

#include <functional>
#include <optional>

#include "core/fixed_point.h"
#include "core/geometry.h"

class Features;
class TImageView;

// What the Info palette and the rulers' marks follow. Between drags they follow the pointer by themselves.
void TrackMousePosition(LongPoint screenPoint);

// For a tracker's ShowInfo; the palette is painted at once. `point` is the pointer's, in the view.

// Position, colour and the size of the selection or of what a frame for trimming would leave.
void UpdateInfoForPoint(TImageView& view, LongPoint point);
// `rect` and `offset` are in image pixels.
void ShowInfoForMarquee(TImageView& view, LongPoint point, const LongRect& rect);
void ShowInfoAtPoint(TImageView& view, LongPoint point, LongPoint offset);

struct CropInfo {
  LongPoint size;    // of the result, in its pixels
  Fixed resolution;  // of the result
  int angle = 0;     // tenths of a degree, anticlockwise
};

// One of the features' shared objects.
struct InfoHooks {
  // The frame that a view shows for trimming.
  std::function<std::optional<CropInfo>(const TImageView&)> cropIn = [](auto&&...) { return std::nullopt; };
};

void InstallMouseTracking(Features& features);
