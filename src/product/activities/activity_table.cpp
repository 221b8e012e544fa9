#include "product/activities/activity_table.h"

#include <algorithm>

#include "codes/product/buttons.h"
#include "codes/product/galleries.h"
#include "codes/product/pages.h"
#include "product/activities/mending.h"
#include "product/galleries/screen_saver_activity.h"
#include "product/sources/panorama/panorama_activity.h"
#include "product/sources/scanning/scan_activity.h"

namespace {

bool StepWorks(PageNumber step, const ActivityRow& row) {
  Page page = ReadPage(step);
  std::erase_if(page.buttons, [](const PageButton& button) { return button.number == kButtonUndo; });
  return page.buttons.empty() || !WithWorkingButtons(page, row).buttons.empty();
}

}  // namespace

std::span<const ActivityRow> AllActivities() {
  static const ActivityRow rows[] = {
      {kButtonKeepFavorite, {kPageStepTrim, kPageStepSize, kPageStepKeepFavorite}, MakeActivity<>},
      {kButtonBackground, {kPageStepSetBackground}, MakeActivity<>},
      {kButtonSlideShow,
       {kPageStepFirstSlide, kPageStepImproveSlide, kPageStepAddSlide, kPageStepSlideFolder},
       MakeActivity<TQLScreenSaverActivity>,
       FirstStepCheck::kCloseAll},
      {kButtonTurnTrimFix,
       {kPageStepTurn, kPageStepTrim, kPageStepLight, kPageStepColors, kPageStepSize},
       MakeActivity<TQLTransformActivity>},
      {kButtonRedEyes, {kPageStepEyes, kPageStepRemoveRed}, MakeActivity<TQLSelectionFilterActivity>},
      TQLScanActivity::Row(),
      TQLStitcherActivity::Row(),
  };
  return rows;
}

const ActivityRow* FindOfferedActivity(ButtonNumber button) {
  const auto row = std::ranges::find(AllActivities(), button, &ActivityRow::button);
  if (row == AllActivities().end()) return nullptr;
  return std::ranges::all_of(row->steps, [&](PageNumber step) { return StepWorks(step, *row); }) ? &*row
                                                                                                 : nullptr;
}
