#pragma once

#include <functional>

#include "core/geometry.h"
#include "core/signal.h"
#include "framework/features/features.h"
#include "platform/input.h"

class TImageView;
class TImageWindow;

// For palettes and all else that follows the views. What happens to a document is told by its own signals.
struct ImageViewSignals {
  // ActiveImageView() is another, or null. The one before may be gone.
  Signal<> activeViewChanged;
  // Before it gets its place and its first magnification: the time to give it a side bar.
  Signal<TImageWindow&> windowMade;
  // These are told of every view.
  Signal<TImageView&> channelsChanged;
  // A palette is about to give edits another target. Whoever holds on to the present one ends now.
  Signal<TImageView&> targetWillChange;
  Signal<TImageView&> zoomChanged;
  Signal<TImageView&> pointerLeft;  // the view and its pasteboard
};

inline ImageViewSignals& GetImageViewSignals() {
  return GetFeatures().Shared<ImageViewSignals>();
}

// How the mouse reaches the current tool. Points are the view's; one on the pasteboard lies outside its
// extent. Commands and keys need no hook: they go to the PhotoCommands.
struct ImageViewHooks {
  // Unless it answers true, the cursor is the arrow.
  std::function<bool(TImageView&, LongPoint)> setCursor = [](TImageView&, LongPoint) { return false; };
  std::function<void(TImageView&, LongPoint, const platform::MouseEvent&)> mouseDown =
      [](TImageView&, LongPoint, const platform::MouseEvent&) {};
};

inline ImageViewHooks& GetImageViewHooks() {
  return GetFeatures().Shared<ImageViewHooks>();
}
