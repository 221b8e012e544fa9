#pragma once

#include "product/activities/activity.h"

// Turns and trims. Its page tells how the frame is accepted, and that is not what the tip would say.
class TQLTransformActivity : public TQLActivity {
public:
  using TQLActivity::TQLActivity;

  bool DoCommand(ButtonNumber button) override;
};

// Takes the red out of the eyes that were selected a step before.
class TQLSelectionFilterActivity : public TQLActivity {
public:
  using TQLActivity::TQLActivity;

  bool DoCommand(ButtonNumber button) override;
};
