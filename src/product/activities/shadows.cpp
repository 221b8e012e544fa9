/*
 * Prepares the layers and selections that shadow, blur, eraser and fill are to work on, and merges
 * layers when the activity ends. DoCommand sets the target before the base class runs the button.
 * TQLEraseMergeActivity does its own part first and then goes through TQLLayerMergeActivity. In
 * TQLGradientTextActivity the work hangs on the steps: words are noted on leaving the first,
 * rendered on reaching the third, and their layers joined in End.
 */
#include "product/activities/shadows.h"

#include <algorithm>

#include "codes/commands/layers.h"
#include "codes/commands/selection.h"
#include "codes/product/buttons.h"
#include "codes/product/tips.h"
#include "document/image/paint_colors.h"
#include "document/view/image_view.h"
#include "framework/application/application_base.h"
#include "product/activities/layer_work.h"
#include "product/controller/photo_operations.h"
#include "product/controller/product_hooks.h"
#include "product/effects/selection_effects.h"
#include "text/items/real_text_item.h"

namespace {

constexpr int kStepLiftShadow = 3;
constexpr int kStepTypeWords = 2;
constexpr int kStepBlendWords = 3;

// A second layer is taken as the sign of a shadow. A null view gives false, so callers can pass
// ActiveImageView() as it is.
bool HasShadow(const TImageView* view) {
  return view && CountLayersOf(*view) > 1;
}

// Two text items are compared by IsVersionOf, other paths by identity. A text and another kind of
// path come out as different.
bool AreSameWords(const TPath& one, const TPath& other) {
  const auto* first = dynamic_cast<const TRealTextItem*>(&one);
  const auto* second = dynamic_cast<const TRealTextItem*>(&other);
  return first && second ? first->IsVersionOf(*second) : &one == &other;
}

}  // namespace

bool TQLLayerMergeActivity::DoCommand(ButtonNumber button) {
  TImageView* view = ActiveImageView();
  if (view && button == kButtonShadow) {
    TargetTopLayer(*view);
    // The page grows to make room for the shadow, in this colour.
    PaintColors().SetPaintColor(PaintColor::kBackground, ColorSpec::FromRGB8(255, 255, 255));
    if (!HasSelection(*view) && !HasShadow(view)) Application().DispatchMenuCommand(kCmdSelectAll);
  }
  // Layers count from 0 at the bottom, so this is the one beneath the top: index 1 of three.
  // HasShadow rules out a null view and an index below 0.
  if (button == kButtonBlur && HasShadow(view)) TargetLayer(*view, CountLayersOf(*view) - 2);
  return TQLActivity::DoCommand(button);
}

void TQLLayerMergeActivity::End() {
  TQLActivity::End();
  if (Step() > 1 && ActiveImageView()) MergeVisibleLayers(*ActiveImageView());
}

bool TQLEraseMergeActivity::DoCommand(ButtonNumber button) {
  TImageView* view = ActiveImageView();
  // Stands ahead of the base class, whose own answer to a missing selection is to select the whole
  // photo.
  if (view && button == kButtonShadow && !HasSelection(*view) && !HasShadow(view)) AskToSelectFirst();
  if (view && button == kButtonEraser) TargetTopLayer(*view);
  return TQLLayerMergeActivity::DoCommand(button);
}

void TQLEraseMergeActivity::AdjustButton(PageButton& button) const {
  if (button.number == kButtonEraser) button.dimmed = !HasShadow(ActiveImageView());
}

void TQLEraseMergeActivity::StepChanged(int from) {
  TImageView* view = ActiveImageView();
  if (!view) return;
  // Whoever goes back wants to lift another part of the photo, not of its shadow.
  if (Step() < kStepLiftShadow) MergeVisibleLayers(*view);
  // Coming from step 2 brings the tip, going back from step 4 does not.
  if (Step() == kStepLiftShadow && from < Step() && !HasSelection(*view)) PostTip(kTipSelectFirst);
}

TQLGradientTextActivity::TQLGradientTextActivity(const ActivityRow& row) : TQLActivity(row) {
  SetGradientFillDefaults({.area = EffectArea::kSelection,
                           .shape = GradientDirection::kRightward,
                           .start = ColorSpec::FromRGB8(255, 0, 0),
                           .end = ColorSpec::FromRGB8(0, 0, 0)});
}

// If A and B were there on leaving the first step and C was typed since, this gives C.
TPathList TQLGradientTextActivity::NewWordsOf(const TImageDocument& photo) const {
  TPathList words = PathsOf(photo);
  std::erase_if(words, [&](const TPathRef& path) {
    return std::ranges::any_of(earlierWords_, [&](const TPathRef& old) { return AreSameWords(*old, *path); });
  });
  return words;
}

void TQLGradientTextActivity::StepChanged(int from) {
  TImageView* view = ActiveImageView();
  if (!view) return;
  if (from == 1) earlierWords_ = PathsOf(view->Document());
  DropSelection(*view);
  if (Step() != kStepBlendWords) return;

  // Needs step 2 as the one before, so coming back from a later step does not render words a
  // second time.
  if (TPathList words = NewWordsOf(view->Document()); from == kStepTypeWords && !words.empty())
    RenderWordsIntoLayer(*view, std::move(words));
  // A single layer means that no words were rendered, so there is nothing to select.
  if (CountLayersOf(*view) == 1) return;
  TargetTopLayer(*view);
  SelectContentOfTargetLayer(*view);
}

void TQLGradientTextActivity::End() {
  TQLActivity::End();
  TImageView* view = ActiveImageView();
  // The layers above the photo's own are joined, and the photo's stays apart. That takes at least
  // three in all: with three, top is 2.
  if (Step() == 1 || !view || CountLayersOf(*view) <= 2) return;
  const int top = CountLayersOf(*view) - 1;
  TidyUp(NewReplaceLayersCommand(kCmdMergeVisible, *view, kPhotoLayer + 1, top,
                                 MergedLayers(*view, kPhotoLayer + 1, top)));
}
