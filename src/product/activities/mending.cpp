#include "product/activities/mending.h"

#include "codes/commands/fill.h"
#include "codes/product/buttons.h"
#include "codes/product/tips.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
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
  return true;
}
