#include "product/activities/mending.h"

#include "codes/commands/fill.h"
#include "codes/product/buttons.h"
#include "codes/product/tips.h"
#include "codes/tools/navigation.h"
#include "core/failure.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "framework/application/application_base.h"
#include "product/controller/button_commands.h"

bool TQLTransformActivity::DoCommand(ButtonNumber button) {
  if (button != kButtonTrim) return TQLActivity::DoCommand(button);
  PerformButton(button, WithTip::kNo);
  return true;
}

bool TQLSelectionFilterActivity::DoCommand(ButtonNumber button) {
  const TImageView* view = ActiveImageView();
  if (button != kButtonRedEyes || !view || view->Document().Selection().HasSelection())
    return TQLActivity::DoCommand(button);
  AdviseOrAlert(kTipSelectFirst, kAlertNeedsSelection);
  RaiseFailure(kErrSilent);
}

void TQLSelectionFilterActivity::End() {
  if (Step() > 1 && ActiveImageView()) Application().DispatchMenuCommand(kCmdFitInWindow);
  TQLActivity::End();
}

bool TQLMailActivity::DoCommand(ButtonNumber button) {
  TImageView* view = ActiveImageView();
  if (button != kButtonChangeSize || !view) return TQLTransformActivity::DoCommand(button);
  TImageDocument& photo = view->Document();
  const State before = State::Of(photo);
  TQLTransformActivity::DoCommand(button);
  if (State::Of(photo) == before) return true;
  photo_ = &photo;
  large_ = before;
  small_ = State::Of(photo);
  return true;
}

// Undo does not reach so far: whoever sends or saves a photo gives it up.
void TQLMailActivity::End() {
  TQLTransformActivity::End();
  if (!photo_ || State::Of(*photo_) != small_) return;
  // This enlarges all that belongs to the photo. Its pixels were better before.
  DispatchEvent(NewResizeCommand(*photo_, large_.size));
  photo_->ExchangeImageData(large_.image);
  photo_->SetChangeCount(large_.changes);
}

TQLMailActivity::State TQLMailActivity::State::Of(const TImageDocument& photo) {
  return {photo.ImageData(), ImageSize::Of(photo), photo.GetChangeCount()};
}
