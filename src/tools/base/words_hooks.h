#pragma once

#include <functional>

#include "core/geometry.h"
#include "platform/input.h"

class TImageView;

// One of the features' shared objects. Words lie above all layers, so the tools that pick things up ask them
// first.
struct WordsHooks {
  // Both answer whether there are words at the view's point; these have then taken the press.
  std::function<bool(const TImageView&, LongPoint)> areAt = [](auto&&...) { return false; };
  std::function<bool(TImageView&, LongPoint, const platform::MouseEvent&)> press = [](auto&&...) {
    return false;
  };
};
