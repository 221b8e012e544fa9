/*
 * Draws a rectangle that moves from one place to another in timed steps. Start converts both ends
 * to device coordinates and shows the first step; the timer brings the others, and the last call
 * stops it and removes the overlay. Starting again replaces a run under way.
 */
#include "tools/navigation/zoom_animation.h"

#include "document/view/image_view.h"
#include "graphics/ports/port.h"
#include "tools/selection/marquee_tracker.h"

namespace {

constexpr int kAnimationSteps = 8;

}  // namespace

void ZoomAnimation::Start(TImageView& view, const LongRect& from, const LongRect& to) {
  const platform::DeviceGrid grid(view.GetZoom().ratio);
  from_ = grid.ToDevice(from);
  to_ = grid.ToDevice(to);
  step_ = 0;
  overlay_ = std::make_unique<TContourOverlay>(view);
  timer_.Start(2 * platform::kTickLength);
  ShowNextStep();
}

void ZoomAnimation::ShowNextStep() {
  // Steps 0 to 8 are drawn, and the call after them clears up.
  if (step_ > kAnimationSteps) {
    timer_.Stop();
    return overlay_.reset();
  }
  // Multiplying before dividing keeps the end exact: a way of 20 gives 7 at step 3 and 20 at step
  // 8.
  const auto part = [step = step_++](int32_t way) { return way * step / kAnimationSteps; };
  const LongRect way = to_.MinusSides(from_);
  const LongRect rect = from_.PlusSides({part(way.top), part(way.left), part(way.bottom), part(way.right)});
  overlay_->Show([=](BitPlane to, const LongRect& area, int) {
    DrawMarqueeShape(to, area, rect, MarqueeOutline::kRectangle);
  });
}
