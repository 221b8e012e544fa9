#pragma once

#include <optional>

#include "product/activities/activity.h"

// "Panorama". The order of the photos is that of their windows, which it keeps in a row or a column.
class TQLStitcherActivity : public TQLActivity {
public:
  static ActivityRow Row();

  explicit TQLStitcherActivity(const ActivityRow& row);

  bool DoCommand(ButtonNumber button) override;
  void AdjustButton(PageButton& button) const override;
  bool AllowsAnotherDocument() const override;
  bool AwaitsPhoto() const override { return false; }  // it says itself whether it takes another
  bool IsDone(ButtonNumber button) const override;
  void DocumentOpened(TImageDocument& photo) override;

private:
  void StepChanged(int from) override;
  // Answers the photos in their order. `newest` goes last, wherever its window lies.
  std::vector<TImageDocument*> LineUp(const TImageDocument* newest = nullptr) const;
  void Join();

  size_t mostPhotos_;
  ButtonNumber direction_ = 0;
  bool isJoining_ = false;
};
