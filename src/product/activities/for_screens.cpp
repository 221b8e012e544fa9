/*
 * Follows the active photo through the steps, shows rulers from the size step on, and compares
 * pixel counts to tell whether the photo has become smaller.
 */
#include "product/activities/for_screens.h"

#include "codes/product/tips.h"
#include "document/view/image_view.h"
#include "document/view/image_window.h"
#include "product/controller/product_hooks.h"

namespace {

constexpr int kStepSize = 3;
constexpr int kStepScreen = 4;

}  // namespace

bool TQLBrowserActivity::WantsCloseTip(const TImageDocument& photo) const {
  // Multiplies in 64 bits, as 70000 by 70000 is 4,900,000,000 and does not fit in 32.
  const auto countPixels = [](LongPoint size) { return int64_t{size.v} * size.h; };
  return photo_ == &photo && countPixels(photo.GetBounds().Size()) < countPixels(sizeAtFirst_);
}

void TQLBrowserActivity::DocumentOpened(TImageDocument& photo) {
  photo_ = &photo;
  sizeAtFirst_ = photo.GetBounds().Size();
}

void TQLBrowserActivity::StepChanged(int) {
  TImageView* view = ActiveImageView();
  // Another photo that becomes active starts afresh, with its present size as the first one.
  if (view && photo_ != &view->Document()) DocumentOpened(view->Document());
  if (!view || Step() < kStepSize) return TakeRulersAway();
  if (!view->ImageWindow().AreRulersShown()) {
    // Noted only if the rulers were off, so that TakeRulersAway leaves rulers that the user had.
    ruled_ = &view->ImageWindow();
    view->ImageWindow().SetRulersShown(true);
  }
  if (Step() == kStepScreen) PostTip(kTipActualSize);
}

void TQLBrowserActivity::End() {
  TQLSharingActivity::End();
  TakeRulersAway();
}

void TQLBrowserActivity::TakeRulersAway() {
  if (TImageWindow* window = ruled_.Get()) window->SetRulersShown(false);
  ruled_ = {};
}
