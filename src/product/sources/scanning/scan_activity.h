#pragma once

#include <array>

#include "product/activities/activity.h"
#include "product/sources/scanning/scan_job.h"

// "Scan a print". It has a step for choosing the scanner only while none is chosen, and gets those of its
// three questions when the user presses Ask me.
class TQLScanActivity : public TQLActivity {
public:
  // The button that is lit for the use, the quality and the original.
  using Answers = std::array<ButtonNumber, 3>;

  static ActivityRow Row();
  static ScanSettings SettingsFor(const Answers& answers);

  explicit TQLScanActivity(const ActivityRow& row);

  bool DoCommand(ButtonNumber button) override;
  void AdjustButton(PageButton& button) const override;
  bool AllowsAnotherDocument() const override { return true; }
  bool IsDone(ButtonNumber button) const override;

private:
  bool CanGoToStep(int step) const override;
  void PrepareStep(int step) override;
  void StepChanged(int from) override;
  bool IsAsking() const { return std::ssize(Pages()) > scanStep_; }

  int scanStep_;
  bool suitsGuidedScan_ = false;
  Answers answers_;
};
