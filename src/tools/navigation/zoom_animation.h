#pragma once

#include <memory>

#include "core/geometry.h"
#include "document/view/contour_overlay.h"
#include "platform/event_loop.h"

// A rectangle that grows or shrinks over a view, to show where a zoom has led. Nothing waits for it.
class ZoomAnimation {
public:
  // Both rectangles are in the view's coordinates.
  void Start(TImageView& view, const LongRect& from, const LongRect& to);

private:
  void ShowNextStep();

  platform::Timer timer_{[this] { ShowNextStep(); }};
  std::unique_ptr<TContourOverlay> overlay_;
  LongRect from_;
  LongRect to_;
  int step_ = 0;
};
