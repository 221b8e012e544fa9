#pragma once

#include <vector>

#include "core/weak_ref.h"
#include "document/image/image_document.h"
#include "product/activities/activity.h"

// Gathers photos in the slide gallery, one after the other, and then makes the folder of them all.
class TQLScreenSaverActivity : public TQLActivity {
public:
  using TQLActivity::TQLActivity;

  bool DoCommand(ButtonNumber button) override;
  void AdjustButton(PageButton& button) const override;
  bool AllowsAnotherDocument() const override { return true; }
  bool IsDone(ButtonNumber button) const override;

private:
  std::vector<TWeakRef<TImageDocument>> added_;
};
