#pragma once

#include "product/activities/activity.h"

// Gathers photos in the slide gallery, one after the other, and then makes the folder of them all.
class TQLScreenSaverActivity : public TQLActivity {
public:
  using TQLActivity::TQLActivity;

  bool DoCommand(ButtonNumber button) override;
  void AdjustButton(PageButton& button) const override;
};
