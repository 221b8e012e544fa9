#pragma once

#include <functional>
#include <optional>

#include "core/geometry.h"
#include "platform/input.h"

class TImageData;
class TImageView;

// Inside the edges; or on any selected pixel, where the selection is too faint to have edges.
bool PointInSelection(const TImageView& view, LongPoint viewPoint);

// The layer that adds most to what is seen of a pixel. None in a flat image, and where all are clear.
std::optional<int> PickLayerAt(const TImageData& image, LongPoint pixel);
std::optional<int> PickLayerAt(const TImageView& view, LongPoint viewPoint);

// One of the features' shared objects. Words lie above all layers, so the tools that pick things up ask them
// first.
struct WordsHooks {
  // Both answer whether there are words at the view's point; these have then taken the press.
  std::function<bool(const TImageView&, LongPoint)> areAt = [](auto&&...) { return false; };
  std::function<bool(TImageView&, LongPoint, const platform::MouseEvent&)> press = [](auto&&...) {
    return false;
  };
};
