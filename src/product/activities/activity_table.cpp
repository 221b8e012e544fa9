#include "product/activities/activity_table.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "codes/product/activities.h"
#include "codes/product/buttons.h"
#include "codes/product/galleries.h"
#include "codes/product/pages.h"
#include "codes/product/tips.h"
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

bool StepWorks(PageNumber step, const ActivityRow& row) {
  Page page = ReadPage(step);
  std::erase_if(page.buttons, [](const PageButton& button) { return button.number == kButtonUndo; });
  return page.buttons.empty() || !WithWorkingButtons(page, row).buttons.empty();
}

ActivityRow Knowing(std::vector<ButtonNumber> ownButtons, ActivityRow row) {
  row.ownButtons = std::move(ownButtons);
  return row;
}

std::vector<ActivityRow> OwnActivities() {
  using enum FirstStepCheck;
  using enum FirstStepFlattening;
  return {
      // Mending
      {kButtonTurnTrimFix,
       {kPageStepTurn, kPageStepTrim, kPageStepLight, kPageStepColors, kPageStepSize},
       MakeActivity<TQLTransformActivity>},
      {kButtonRedEyes, {kPageStepEyes, kPageStepRemoveRed}, MakeActivity<TQLSelectionFilterActivity>},
      {kButtonLightAndShade, {kPageStepShadows, kPageStepCast, kPageStepDetail}},
      {kButtonLightAndColor, {kPageStepLight, kPageStepColors, kPageStepSharpness}},
      {kButtonVariations, {kPageStepVariations}},
      {kButtonSharper, {kPageStepClean, kPageStepSharpen}},
      {kButtonSpots, {kPageStepDust, kPageStepCover}},
      {kButtonLightenPart, {kPageStepSelect, kPageStepLighten}, MakeActivity<TQLSoftPartActivity>},
      {kButtonHideFace, {kPageStepSelectSecret, kPageStepHide}},
      {kButtonTidyScan,
       {kPageStepEdges, kPageStepTurn, kPageStepTrim, kPageStepSize},
       MakeActivity<TQLTransformActivity>},

      // Colours
      {kButtonTakeColorOut, {kPageStepGreyButOne, kPageStepContrast}},
      Knowing({kButtonPickColor}, {kButtonOneColor,
                                   {kPageStepGrey, kPageStepTone, kPageStepStrength},
                                   MakeActivity<TQLColorizeActivity>}),
      Knowing({kButtonPickColor}, {kButtonChangeColor,
                                   {kPageStepSelect, kPageStepRefine, kPageStepNewColor, kPageStepTouchUp},
                                   MakeActivity<TQLBrushActivity>}),
      {kButtonPaintOver, {kPageStepSelect, kPageStepFill}, MakeActivity<TQLSelectionToLayerActivity>},
      Knowing({kButtonClearSheet}, {kButtonColorPatches,
                                    {kPageStepGrey, kPageStepPatches},
                                    MakeWorkingLayerActivity<kTextPatchesLayer>}),
      Knowing({kButtonClearSheet}, {kButtonColorByHand,
                                    {kPageStepGrey, kPageStepPatches, kPageStepTint},
                                    MakeWorkingLayerActivity<kTextHandColoringLayer>}),
      {kButtonPosterColors, {kPageStepPosterBands}},

      // Effects
      {kButtonPencilSketch, {kPageStepPencilSketch}},
      {kButtonOilPainting, {kPageStepOilPainting}},
      {kButtonWatercolor, {kPageStepWatercolor}},
      {kButtonCanvas, {kPageStepCanvas}},
      {kButtonNewsprint, {kPageStepNewsprint}},
      {kButtonEmboss, {kPageStepEmboss}},
      {kButtonGlow, {kPageStepGlow}},
      {kButtonDarkCorners, {kPageStepDarkCorners}},
      {kButtonNegative, {kPageStepNegative}},
      {kButtonMosaic, {kPageStepWhere, kPageStepMosaic}},
      {kButtonTwirl, {kPageStepWhere, kPageStepTwirl}},
      {kButtonBulge, {kPageStepWhere, kPageStepBulge}},
      {kButtonRipples, {kPageStepWhere, kPageStepRipples}},
      {kButtonFrostedGlass, {kPageStepWhere, kPageStepFrostedGlass}},
      {kButtonZoomBurst, {kPageStepWhere, kPageStepZoomBurst}},
      {kButtonSpin, {kPageStepWhere, kPageStepSpin}},
      {.button = kButtonSkipSteps, .steps = {}, .flattening = kKeepLayers},

      // Moods
      Knowing({kButtonPickColor}, {kButtonAntique,
                                   {kPageStepGrey, kPageStepTone, kPageStepOval, kPageStepWear},
                                   MakeActivity<TQLSoftEdgeActivity>}),
      {kButtonFadedSnapshot, {kPageStepColors, kPageStepContrast, kPageStepGrain}},
      {kButtonSoftFocus, {kPageStepSoften, kPageStepGrain}},
      {.button = kButtonGritty,
       .steps = {kPageStepGrain, kPageStepContrast},
       .make = MakeActivity<TQLMontageFitActivity>,
       .flattening = kMergeWithWords,
       .doneTip = kTipFinishedToo},
      {kButtonSpeed, {kPageStepStreaks}},
      {kButtonLineDrawing, {kPageStepLines}},
      {kButtonContourMap, {kPageStepTrace}},

      // Adding and combining
      {kButtonWriteOnIt, {kPageStepWords}},
      {kButtonRainbowWords,
       {kPageStepBigWords, kPageStepBlend, kPageStepBands, kPageStepShadow},
       MakeActivity<TQLGradientTextActivity>},
      Knowing(
          {kButtonClearSheet},
          {kButtonDrawOnIt, {kPageStepDraw, kPageStepSmudge}, MakeWorkingLayerActivity<kTextDrawingLayer>}),
      {kButtonStandOut, {kPageStepCutOut, kPageStepBackground}, MakeActivity<TQLLayerCopyActivity>},
      {kButtonLiftOff,
       {kPageStepSelect, kPageStepLiftShadow, kPageStepBlurShadow},
       MakeActivity<TQLEraseMergeActivity>},
      {.button = kButtonShadowBehind,
       .steps = {kPageStepShadow, kPageStepBlurShadow},
       .make = MakeActivity<TQLLayerMergeActivity>,
       .flattening = kMergeWithWords,
       .doneTip = kTipFinishedToo},
      {kButtonSomewhereElse,
       {kPageStepCutOut, kPageStepNewScene, kPageStepPlace},
       MakeActivity<TQLMontageActivity>,
       kKeepFront,
       kMergeWithWords},
      {kButtonGhostPicture,
       {kPageStepCutOut, kPageStepNewScene, kPageStepFade},
       MakeActivity<TQLMontageActivity>,
       kKeepFront,
       kMergeWithWords},

      // New pages
      {kButtonCollage,
       {kPageStepPage, kPageStepPhotos, kPageStepArrange, kPageStepWords},
       MakeActivity<TQLCollageActivity>,
       kCloseAll},
      {kButtonStartAfresh, {kPageStepSource, kPageStepPhotos}, MakeActivity<>, kCloseAll},
      {kButtonWrappingPaper,
       {kPageStepPiece, kPageStepPage, kPageStepFillPage, kPageStepPrintSheets},
       MakeActivity<TQLPatternActivity>},

      // Passing a photo on
      {.button = kButtonIronOn, .steps = {kPageStepPrintMirrored}, .flattening = kKeepLayers},
      {.button = kButtonSaveCopy, .steps = {kPageStepSaveCopy}, .flattening = kKeepLayers},
      {.button = kButtonMailSmaller,
       .steps = {kPageStepTrim, kPageStepSmallSize, kPageStepSend},
       .make = MakeActivity<TQLSharingActivity>,
       .sideToShare = kSideForScreens},
      {kButtonMailAsItIs, {kPageStepSend}},
      {.button = kButtonMailGreeting,
       .steps = {kPageStepPrepare, kPageStepSmallSize, kPageStepWords, kPageStepScreen, kPageStepSend},
       .make = MakeActivity<TQLSharingActivity>,
       .doneTip = kTipFinished,
       .sideToShare = kSideForScreens},
      {.button = kButtonWebPicture,
       .steps = {kPageStepTrim, kPageStepSmallSize, kPageStepScreen, kPageStepSaveForWeb},
       .make = MakeActivity<TQLBrowserActivity>,
       .sideToShare = kSideForScreens},
      {.button = kButtonProfilePicture,
       .steps = {kPageStepTrim, kPageStepSmallSize, kPageStepScreen, kPageStepSaveForWeb},
       .make = MakeActivity<TQLBrowserActivity>,
       .sideToShare = kSideOfProfile},
      {.button = kButtonSignedPicture,
       .steps = {kPageStepTrim, kPageStepSmallSize, kPageStepScreen, kPageStepSign},
       .make = MakeActivity<TQLBrowserActivity>,
       .firstStepCheck = kLeaveOthersOpen,
       .sideToShare = kSideForScreens},
      {kButtonSaveAsPdf,
       {kPageStepTrim, kPageStepSize, kPageStepScreen, kPageStepSavePdf},
       MakeActivity<TQLBrowserActivity>},
      {kButtonKeepFavorite, {kPageStepTrim, kPageStepSize, kPageStepKeepFavorite}},
      {kButtonBackground, {kPageStepSetBackground}},
      {kButtonSlideShow,
       {kPageStepFirstSlide, kPageStepImproveSlide, kPageStepAddSlide, kPageStepSlideFolder},
       MakeActivity<TQLScreenSaverActivity>,
       kCloseAll},
  };
}

struct ActivityTable {
  std::vector<ActivityRow> rows = OwnActivities();
};

}  // namespace

std::span<const ActivityRow> AllActivities() {
  return GetFeatures().Shared<ActivityTable>().rows;
}

void AddActivities(const std::vector<ActivityRow>& rows) {
  std::ranges::copy(rows, std::back_inserter(GetFeatures().Shared<ActivityTable>().rows));
}

const ActivityRow* FindOfferedActivity(ButtonNumber button) {
  const auto row = std::ranges::find(AllActivities(), button, &ActivityRow::button);
  if (row == AllActivities().end()) return nullptr;
  return std::ranges::all_of(row->steps, [&](PageNumber step) { return StepWorks(step, *row); }) ? &*row
                                                                                                 : nullptr;
}
