/*
 * Leads the user through scanning a print, either with the scan dialog or by three questions whose
 * answers become the settings. answers_ holds one button for each question and starts out filled,
 * so SettingsFor has a full set even if the user changes nothing. The list of pages varies: a
 * scanner that is already chosen shortens it, and kButtonAskMe adds the questions behind the scan
 * step. PrepareStep finds out whether the scanner suits them, which AdjustButton and StepChanged
 * then show.
 */
#include "product/sources/scanning/scan_activity.h"

#include <algorithm>

#include "codes/app.h"
#include "codes/product/buttons.h"
#include "codes/product/sources.h"
#include "codes/product/tips.h"
#include "core/failure.h"
#include "foundation/resources/resources.h"
#include "framework/application/application_base.h"
#include "framework/windows/alert.h"
#include "platform/frame.h"
#include "product/controller/product_hooks.h"
#include "product/sources/photo_sources.h"
#include "product/sources/scanning/acquire_scan.h"

namespace {

// These values index answers_, so the constructor must list its first answers in the same order.
enum ScanQuestion { kUseOfScan, kQualityOfScan, kOriginalOfScan };

struct ScanAnswer {
  ButtonNumber button;
  ScanQuestion question;
  int finer;  // steps along kScanResolutions
  // Counts only in answers to kOriginalOfScan. SettingsFor doesn't read it from the others.
  scan::Colors colors = scan::Colors::kColor;
};

// The sum of the three answers' finer picks the entry. Printing, everyday and color photo give 2 +
// 0 + 0 = 2, so 150; printing, finest and drawing give 2 + 2 + 2 = 6, the last entry, 600. A
// larger finer in the table below needs more entries here.
constexpr int kScanResolutions[] = {72, 110, 150, 225, 300, 450, 600};

constexpr ScanAnswer kScanAnswers[] = {
    {kButtonScanForScreen, kUseOfScan, 0},
    {kButtonScanForPrinting, kUseOfScan, 2},
    {kButtonScanEveryday, kQualityOfScan, 0},
    {kButtonScanFine, kQualityOfScan, 1},
    {kButtonScanFinest, kQualityOfScan, 2},
    {kButtonScanColorPhoto, kOriginalOfScan, 0},
    {kButtonScanGreyPhoto, kOriginalOfScan, 0, scan::Colors::kGrey},
    {kButtonScanDrawing, kOriginalOfScan, 2, scan::Colors::kBlackAndWhite},
    {kButtonScanWriting, kOriginalOfScan, 2, scan::Colors::kBlackAndWhite},
};

const ScanAnswer* FindScanAnswer(ButtonNumber button) {
  const auto found = std::ranges::find(kScanAnswers, button, &ScanAnswer::button);
  return found == std::end(kScanAnswers) ? nullptr : found;
}

std::string ChosenScanner() {
  return SourceInSlot(AcquireSlot::kScanner);
}

}  // namespace

ActivityRow TQLScanActivity::Row() {
  std::vector<ButtonNumber> ownButtons = {kButtonScanWithDialog, kButtonAskMe, kButtonScanNow};
  for (const ScanAnswer& answer : kScanAnswers) ownButtons.push_back(answer.button);
  return {.button = kButtonScanPrint,
          .make = MakeActivity<TQLScanActivity>,
          .firstStepCheck = FirstStepCheck::kNone,
          .ownButtons = ownButtons,
          .firstPage = kPageBeginScan};
}

ScanSettings TQLScanActivity::SettingsFor(const Answers& answers) {
  int finer = 0;
  for (const ButtonNumber answer : answers) finer += FindScanAnswer(answer)->finer;
  return {.colors = FindScanAnswer(answers[kOriginalOfScan])->colors, .resolution = kScanResolutions[finer]};
}

TQLScanActivity::TQLScanActivity(const ActivityRow& row)
    : TQLActivity(row), answers_{kButtonScanForPrinting, kButtonScanEveryday, kButtonScanColorPhoto} {
  if (!ChosenScanner().empty()) ReplaceStepsFrom(2, {kPageStepScan});
  // Taken after the pages are settled, as the scan step is the last of them: step 2 if a scanner
  // was chosen before, since only the first page is then kept in front of it.
  scanStep_ = int(Pages().size());
  Application().Frame().SetWorkAreaHint(GetString(kStringMakingHint));
}

bool TQLScanActivity::DoCommand(ButtonNumber button) {
  if (const ScanAnswer* answer = FindScanAnswer(button)) {
    answers_[answer->question] = button;
    PostTip(kTipGoOn);
  } else if (button == kButtonChooseScanner) {
    ChooseAcquireSource(AcquireSlot::kScanner);
    PostTip(kTipGoOnAgain);
  } else if (button == kButtonScanWithDialog) {
    AcquireWithDialog(ChosenScanner());
    PostTip(kTipScanArrived);
  } else if (button == kButtonScanNow) {
    AcquireStraightened(ChosenScanner(), SettingsFor(answers_));
    PostTip(kTipScanArrived);
  } else if (button == kButtonAskMe) {
    if (IsAsking() || Step() != scanStep_) return true;
    // The pages must exist before GoToStep can reach them. With the scan step at 2, the questions
    // become steps 3 to 5 and kPageStepScanNow step 6, where StepChanged posts kTipLeaveGap.
    ReplaceStepsFrom(scanStep_ + 1,
                     {kPageStepScanUse, kPageStepScanQuality, kPageStepScanOriginal, kPageStepScanNow});
    GoToStep(scanStep_ + 1);
  } else {
    return TQLActivity::DoCommand(button);
  }
  return true;
}

void TQLScanActivity::AdjustButton(PageButton& button) const {
  if (FindScanAnswer(button.number)) button.lit = std::ranges::count(answers_, button.number) > 0;
  if (button.number == kButtonAskMe) button.dimmed = !suitsGuidedScan_;
}

bool TQLScanActivity::IsDone(ButtonNumber button) const {
  return button == kButtonChooseScanner ? !ChosenScanner().empty() : TQLActivity::IsDone(button);
}

bool TQLScanActivity::CanGoToStep(int step) const {
  // Once the questions have begun, the scan step and those before it are closed: with scanStep_ at
  // 2, only 3 and up remain.
  return TQLActivity::CanGoToStep(step) && (!IsAsking() || step > scanStep_);
}

void TQLScanActivity::PrepareStep(int step) {
  if (step != scanStep_) return;
  const std::string name = ChosenScanner();
  if (name.empty()) RefuseWithNotice(kAlertChooseScannerFirst);
  // Asked anew whenever this step is prepared, so that the flag fits the scanner that is chosen
  // now.
  WithFailureMessage(kTextScanOperation, name,
                     [&] { suitsGuidedScan_ = QueryScanner(RequireScanner(name)).SuitsGuidedScan(); });
}

void TQLScanActivity::StepChanged(int) {
  if (Step() == scanStep_ && !suitsGuidedScan_) PostTip(kTipScannerNotSettable);
  if (IsAsking() && Step() == std::ssize(Pages())) PostTip(kTipLeaveGap);
}
