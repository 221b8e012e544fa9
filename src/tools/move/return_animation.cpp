/*
 * Moves an outline across the screen in timed steps, with one shared animation that starts afresh
 * if it is called again on the way.
 */
#include "tools/move/return_animation.h"

#include "framework/features/features.h"
#include "framework/palettes/palette_drawing.h"
#include "platform/desktop.h"
#include "platform/event_loop.h"

namespace {

class ReturnAnimation {
public:
  void Start(LongPoint from, LongPoint to) {
    from_ = from;
    way_ = to - from;
    step_ = 0;
    timer_.Start(platform::kTickLength);
  }

private:
  static constexpr int kSteps = 12;
  static constexpr LongPoint kHalfSize = {18, 24};

  void ShowNextStep() {
    if (++step_ > kSteps) {
      timer_.Stop();
      return platform::HideOverlay();
    }
    // Multiplies before it divides: of a way of 30, step 5 gives 12 and step 12 the full 30.
    const LongPoint middle = from_ + LongPoint{way_.v * step_ / kSteps, way_.h * step_ / kSteps};
    platform::ShowOverlay(OutlineBand(LongRect::At(middle - kHalfSize, kHalfSize + kHalfSize)));
  }

  platform::Timer timer_{[this] { ShowNextStep(); }};
  LongPoint from_;
  LongPoint way_;
  int step_ = 0;
};

}  // namespace

void AnimateReturn(LongPoint from, LongPoint to) {
  GetFeatures().Shared<ReturnAnimation>().Start(from, to);
}
