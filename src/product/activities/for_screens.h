#pragma once

#include "core/weak_ref.h"
#include "document/image/image_document.h"
#include "product/activities/mending.h"

class TImageWindow;

// Makes a small picture for a web page or a form. Rulers tell its size from the step that changes it.
class TQLBrowserActivity : public TQLSharingActivity {
public:
  using TQLSharingActivity::TQLSharingActivity;

  bool WantsCloseTip(const TImageDocument& photo) const override;
  void End() override;

private:
  void DocumentOpened(TImageDocument& photo) override;
  void StepChanged(int from) override;
  void TakeRulersAway();

  TWeakRef<TImageWindow> ruled_;  // it had no rulers before
  TWeakRef<TImageDocument> photo_;
  LongPoint sizeAtFirst_;
};
