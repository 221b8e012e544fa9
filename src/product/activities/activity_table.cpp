/*
 * Holds the table that ties the button of an activity to its class, its rules for the first step
 * and its pages. It starts with a plain row for each activity resource, and rows that need more
 * then take the place of the plain ones, be it from here or through DescribeActivities. Rows are
 * overwritten but never added or removed after that, so pointers and references to them, such as
 * the one a running activity keeps, stay valid as long as the table does.
 */
#include "product/activities/activity_table.h"

#include <algorithm>
#include <utility>

#include "codes/product/activities.h"
#include "codes/product/buttons.h"
#include "codes/product/tips.h"
#include "foundation/resources/page_records.h"
#include "foundation/resources/resources.h"
#include "framework/features/features.h"
#include "product/activities/coloring.h"
#include "product/activities/cutting_out.h"
#include "product/activities/for_screens.h"
#include "product/activities/mending.h"
#include "product/activities/new_pages.h"
#include "product/activities/screen_saver_activity.h"
#include "product/activities/shadows.h"

namespace {

constexpr int kSideForScreens = 1200;
constexpr int kSideOfProfile = 400;

// Undo is left out of the count, as it achieves nothing alone. A page with Undo and two other
// buttons passes if one of the two works; a page with no other button passes too, since it has
// nothing that could fail.
bool StepWorks(PageNumber step, const ActivityRow& row) {
  Page page = ReadPage(step);
  std::erase_if(page.buttons, [](const PageButton& button) { return button.number == kButtonUndo; });
  return page.buttons.empty() || !WithWorkingButtons(page, row).buttons.empty();
}

// Those that need more than their steps.
std::vector<ActivityRow> OwnActivities() {
  using enum FirstStepCheck;
  using enum FirstStepFlattening;
  // Rows without designators follow the order of the fields: button, maker, check of the first
  // step, flattening. What a row omits takes its default, which is to keep the front photo and
  // merge its layers. Steps are not given here because Describe reads them.
  return {
      // Mending
      {kButtonTurnTrimFix, MakeActivity<TQLTransformActivity>},
      {kButtonRedEyes, MakeActivity<TQLSelectionFilterActivity>},
      {kButtonLightenPart, MakeActivity<TQLSoftPartActivity>},
      {kButtonTidyScan, MakeActivity<TQLTransformActivity>},

      // Colours
      {.button = kButtonOneColor,
       .make = MakeActivity<TQLColorizeActivity>,
       .ownButtons = {kButtonPickColor}},
      {.button = kButtonChangeColor,
       .make = MakeActivity<TQLBrushActivity>,
       .ownButtons = {kButtonPickColor}},
      {kButtonPaintOver, MakeActivity<TQLSelectionToLayerActivity>},
      {.button = kButtonColorPatches,
       .make = MakeWorkingLayerActivity<kTextPatchesLayer>,
       .ownButtons = {kButtonClearSheet}},
      {.button = kButtonColorByHand,
       .make = MakeWorkingLayerActivity<kTextHandColoringLayer>,
       .ownButtons = {kButtonClearSheet}},

      // Effects
      {.button = kButtonSkipSteps, .flattening = kKeepLayers},

      // Moods
      {.button = kButtonAntique, .make = MakeActivity<TQLSoftEdgeActivity>, .ownButtons = {kButtonPickColor}},
      {.button = kButtonGritty,
       .make = MakeActivity<TQLMontageFitActivity>,
       .flattening = kMergeWithWords,
       .doneTip = kTipFinishedToo},

      // Adding and combining
      {kButtonRainbowWords, MakeActivity<TQLGradientTextActivity>},
      {.button = kButtonDrawOnIt,
       .make = MakeWorkingLayerActivity<kTextDrawingLayer>,
       .ownButtons = {kButtonClearSheet}},
      {kButtonStandOut, MakeActivity<TQLLayerCopyActivity>},
      {kButtonLiftOff, MakeActivity<TQLEraseMergeActivity>},
      {.button = kButtonShadowBehind,
       .make = MakeActivity<TQLLayerMergeActivity>,
       .flattening = kMergeWithWords,
       .doneTip = kTipFinishedToo},
      {kButtonSomewhereElse, MakeActivity<TQLMontageActivity>, kKeepFront, kMergeWithWords},
      {kButtonGhostPicture, MakeActivity<TQLMontageActivity>, kKeepFront, kMergeWithWords},

      // New pages
      {kButtonCollage, MakeActivity<TQLCollageActivity>, kCloseAll},
      {kButtonStartAfresh, MakeActivity<>, kCloseAll},
      {kButtonWrappingPaper, MakeActivity<TQLPatternActivity>},

      // Passing a photo on
      {.button = kButtonIronOn, .flattening = kKeepLayers},
      {.button = kButtonSaveCopy, .flattening = kKeepLayers},
      {.button = kButtonMailSmaller,
       .make = MakeActivity<TQLSharingActivity>,
       .sideToShare = kSideForScreens},
      {.button = kButtonMailGreeting,
       .make = MakeActivity<TQLSharingActivity>,
       .doneTip = kTipFinished,
       .sideToShare = kSideForScreens},
      {.button = kButtonWebPicture, .make = MakeActivity<TQLBrowserActivity>, .sideToShare = kSideForScreens},
      {.button = kButtonProfilePicture,
       .make = MakeActivity<TQLBrowserActivity>,
       .sideToShare = kSideOfProfile},
      {.button = kButtonSignedPicture,
       .make = MakeActivity<TQLBrowserActivity>,
       .firstStepCheck = kLeaveOthersOpen,
       .sideToShare = kSideForScreens},
      {kButtonSaveAsPdf, MakeActivity<TQLBrowserActivity>},
      {kButtonSlideShow, MakeActivity<TQLScreenSaverActivity>, kCloseAll},
  };
}

// These rows carry just a button and its steps, and so run as the base class.
std::vector<ActivityRow> PlainActivities() {
  std::vector<ActivityRow> rows;
  for (const ButtonNumber activity : ResourceNumbersOfType(kActivityResource))
    rows.push_back({.button = activity, .steps = ReadSteps(activity)});
  return rows;
}

// The rows are initialised before the body of the constructor runs, so Describe already finds the
// plain ones to replace.
struct ActivityTable {
  ActivityTable() { Describe(OwnActivities()); }

  void Describe(std::vector<ActivityRow> those) {
    for (ActivityRow& row : those) {
      // Steps always come from the resources, whatever the given row holds. The button must have
      // an activity resource, because the row found for it is overwritten without a check for a
      // missing one.
      row.steps = ReadSteps(row.button);
      *std::ranges::find(rows, row.button, &ActivityRow::button) = std::move(row);
    }
  }

  std::vector<ActivityRow> rows = PlainActivities();
};

}  // namespace

std::span<const ActivityRow> AllActivities() {
  return GetFeatures().Shared<ActivityTable>().rows;
}

// A row is replaced whole: a field that is omitted goes back to its default and does not keep what
// an earlier description set.
void DescribeActivities(std::vector<ActivityRow> rows) {
  GetFeatures().Shared<ActivityTable>().Describe(std::move(rows));
}

const ActivityRow* FindOfferedActivity(ButtonNumber button) {
  // The iterator outlives the temporary span, since it points into the shared table.
  const auto row = std::ranges::find(AllActivities(), button, &ActivityRow::button);
  if (row == AllActivities().end()) return nullptr;
  // A single step that does not work withdraws the whole activity. One without steps is offered,
  // as there is nothing to test.
  return std::ranges::all_of(row->steps, [&](PageNumber step) { return StepWorks(step, *row); }) ? &*row
                                                                                                 : nullptr;
}
