#pragma once

#include <functional>

#include "core/geometry.h"
#include "platform/input.h"

class TImageView;

// Where the folders above join in with an image view. Each starts out doing nothing. Points and rectangles
// are the view's; a point on the pasteboard lies outside its extent. Commands and keys need no hook: they go
// to the PhotoCommands.
struct ImageViewHooks {
  // ActiveImageView() has changed, or its magnification or its channels have.
  std::function<void()> activeViewChanged = [] {};
  // For selection edges and outlines: the image has been drawn in `area`, and the view is still focused.
  std::function<void(TImageView&, const LongRect& area)> drawOverImage = [](TImageView&, const LongRect&) {};
  // For the current tool. Without one that answers true, the cursor is the arrow.
  std::function<bool(TImageView&, LongPoint)> setCursor = [](TImageView&, LongPoint) { return false; };
  std::function<void(TImageView&, LongPoint, const platform::MouseEvent&)> mouseDown =
      [](TImageView&, LongPoint, const platform::MouseEvent&) {};
};

inline ImageViewHooks& GetImageViewHooks() {
  static ImageViewHooks hooks;
  return hooks;
}
