#pragma once

#include "document/shapes/path_list.h"
#include "product/activities/activity.h"

// Puts a shadow behind the whole photo, lets it be blurred, and leaves one layer.
class TQLLayerMergeActivity : public TQLActivity {
public:
  using TQLActivity::TQLActivity;

  bool DoCommand(ButtonNumber button) override;
  void End() override;

private:
  bool NeedsSingleLayer() const override { return true; }
};

// The same for what was selected a step before. The eraser works on the part that is lifted.
class TQLEraseMergeActivity : public TQLLayerMergeActivity {
public:
  using TQLLayerMergeActivity::TQLLayerMergeActivity;

  bool DoCommand(ButtonNumber button) override;
  void AdjustButton(PageButton& button) const override;

private:
  void StepChanged(int from) override;
};

// Turns new words into a layer that can be filled, and in the end joins that with its shadow.
class TQLGradientTextActivity : public TQLActivity {
public:
  explicit TQLGradientTextActivity(const ActivityRow& row);

  void End() override;

private:
  void StepChanged(int from) override;
  bool NeedsSingleLayer() const override { return true; }
  TPathList NewWordsOf(const TImageDocument& photo) const;

  TPathList earlierWords_;
};
