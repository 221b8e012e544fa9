#pragma once

#include "product/activities/activity.h"

// Prints the photo in front on every label of a sheet, which is chosen a step before.
class TQLLabelActivity : public TQLActivity {
public:
  explicit TQLLabelActivity(const ActivityRow& row);

  static ActivityRow Row();

  bool DoCommand(ButtonNumber button) override;
  bool IsDone(ButtonNumber button) const override;
};
