/*
 * Leads through the pages of one task and answers their buttons. Press passes a button to
 * DoCommand and notes success in done_, from which WasPassed and IsDone work out what is finished
 * on the present page. GoToStep does the work that may fail before it changes step_, so a
 * cancelled move leaves the user where they were. Steps count from 1 while pages_ counts from 0,
 * hence the many step - 1. A row without steps gives no pages at all, so code that looks up the
 * present page must not run for it.
 */
#include "product/activities/activity.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <utility>

#include "codes/app.h"
#include "codes/commands/selection.h"
#include "codes/product/buttons.h"
#include "codes/product/controller.h"
#include "codes/product/pages.h"
#include "codes/product/tips.h"
#include "document/image/image_document.h"
#include "document/shapes/draw_words.h"
#include "document/view/image_view.h"
#include "foundation/resources/resources.h"
#include "framework/application/application_base.h"
#include "platform/frame.h"
#include "product/activities/layer_work.h"
#include "product/activities/put_away.h"
#include "product/controller/button_commands.h"
#include "product/controller/photo_operations.h"
#include "product/controller/product_hooks.h"
#include "product/placing/place_photo.h"
#include "product/tool_modes/selection_modes.h"
#include "tools/base/tool_box.h"

namespace {

// A page named in the row wins; otherwise the choice depends on whether the open photos will be
// closed.
PageNumber FirstPageOf(const ActivityRow& row) {
  if (row.firstPage != 0) return row.firstPage;
  return row.firstStepCheck == FirstStepCheck::kCloseAll ? kPageBeginAfresh : kPageBegin;
}

}  // namespace

Page WithWorkingButtons(Page page, const ActivityRow& row) {
  // A button stays if it works in general or if the row claims it for its class. The rest vanish
  // when the page is read, so later code never meets them.
  std::erase_if(page.buttons, [&](const PageButton& button) {
    return !ButtonWorks(button.number) && std::ranges::count(row.ownButtons, button.number) == 0;
  });
  return page;
}

// A photo that is placed counts as a use of the Open button, just as one that arrives in a window
// does.
TQLActivity::TQLActivity(const ActivityRow& row)
    : row_(row), placing_(PhotoPlaced().Connect([this](TImageView&) { done_.push_back(kButtonOpen); })) {
  if (row.steps.empty()) return;
  pages_.push_back(WithWorkingButtons(ReadFirstPage(row.button, FirstPageOf(row)), row));
  ReplaceStepsFrom(2, row.steps);
}

void TQLActivity::ReplaceStepsFrom(int step, const std::vector<PageNumber>& steps) {
  // Pages before the given step stay as they are: from step 3 on, the first two are kept and the
  // rest replaced.
  pages_.resize(step - 1);
  for (const PageNumber page : steps) pages_.push_back(WithWorkingButtons(ReadPage(page), row_));
}

bool TQLActivity::CanGoToStep(int step) const {
  // At step 2 of 4 only step 3 passes: step 1 is barred although it is next to it, and step 4 is
  // two away.
  return step > 1 && step <= std::ssize(pages_) && std::abs(step - step_) == 1;
}

std::vector<PageTab> TQLActivity::Tabs() const {
  using enum PageTab::State;
  std::vector<PageTab> tabs;
  for (int step = 1; step <= std::ssize(pages_); ++step) {
    // The present step has to be tested first, since CanGoToStep refuses it too and it would
    // appear as off.
    const PageTab::State state = step == step_        ? kCurrent
                                 : !CanGoToStep(step) ? kOff
                                 : step > step_       ? kNext
                                                      : kPlain;
    tabs.push_back({pages_[step - 1].title, state, step - 1});
  }
  tabs.push_back({.title = GetIndexedString(kTextDoneTab),
                  .state = step_ == std::ssize(pages_) ? kNext : kPlain,
                  .isDone = true,
                  .help = GetIndexedString(kTextDoneTabHelp)});
  return tabs;
}

TImageView& TQLActivity::PhotoToWorkOn() {
  if (!RequirePhoto()) RaiseFailure(kErrSilent);
  return *ActiveImageView();
}

void TQLActivity::PutToolDown() {
  GetProductHooks().toolPaletteUnwanted.Emit();
  SetCurrentTool(ToolId::kDefault);
  // Putting the tool down may post commands. They are carried out here, so that the caller goes on
  // with a photo they have already changed.
  Application().FlushPostedCommands();
}

void TQLActivity::GoToStep(int step) {
  if (!CanGoToStep(step)) return;
  PutToolDown();
  if (TImageView* view = ActiveImageView()) EditColors(*view);
  // This and LeaveFirstStep may fail, so both come before done_ is cleared and step_ changes. The
  // preparation sees the photo before the first step merges its layers.
  PrepareStep(step);
  if (step_ == 1) LeaveFirstStep();
  done_.clear();
  // The exchange happens before the call, so StepChanged already finds the new step and gets the
  // old one as its argument.
  StepChanged(std::exchange(step_, step));
}

void TQLActivity::LeaveFirstStep() const {
  TImageView* view = ActiveImageView();
  if (row_.firstStepCheck == FirstStepCheck::kCloseAll) {
    PutAwayAllPhotos();
    Application().Frame().SetWorkAreaHint(GetString(kStringMakingHint));
  }
  if (row_.firstStepCheck == FirstStepCheck::kCloseAll || row_.firstStepCheck == FirstStepCheck::kNone)
    return;
  // A missing photo does not stop the move; the user just gets a tip.
  if (!view) return PostTip(kTipNoPhoto);

  TImageDocument& photo = view->Document();
  // Failing here cancels the move, as step_ has not changed yet.
  if (RefuseUnfinishedActivity(photo)) RaiseFailure(kErrSilent);
  const OthersClosed others =
      row_.firstStepCheck == FirstStepCheck::kKeepFront ? PutAwayOtherPhotos(&photo) : OthersClosed::kNone;
  if (others == OthersClosed::kUnchanged) PostTip(kTipSavedClosed);
  if (Application().Documents().All().size() > 1) PostTip(kTipSeveralPhotos);

  // Words call for merging even when the photo has a single layer, because they are first rendered
  // into one of their own.
  const bool mergesWords = row_.flattening == FirstStepFlattening::kMergeWithWords && HasTextItems(photo);
  if (row_.flattening == FirstStepFlattening::kKeepLayers) return;
  if (photo.ImageData()->CountLayers() == 1 && !mergesWords) return;
  // The hook has to see the photo while its layers are still apart, and it is asked only if there
  // are unsaved changes.
  const bool isHeld = photo.NeedsSaving() && GetProductHooks().keepChanges(photo, PhotoFate::kIsMerged);
  const DocumentState unmerged = photo.Safety().State();
  if (mergesWords) RenderWordsIntoLayer(*view, PathsOf(photo));
  MergeLayers(*view);
  // Puts back the state noted before the merge, so that merging by itself does not alter how the
  // photo counts.
  photo.Safety().CountAs(unmerged);
  if (isHeld) PostTip(others == OthersClosed::kAfterAsking ? kTipOthersClosed : kTipCopyInTray);
}

void TQLActivity::MergeLayers(TImageView& view) const {
  MergeLayersAndDetach(view);
  if (NeedsSingleLayer()) RemoveHiddenLayers(view);
}

bool TQLActivity::PrepareOpenedDocument(TImageDocument& document) {
  if (row_.flattening == FirstStepFlattening::kKeepLayers) return true;
  if (RefuseUnfinishedActivity(document)) return false;
  // Relies on the document having a view already.
  MergeLayers(*document.Views().front());
  return true;
}

// It may also come from the gallery, or be dropped.
void TQLActivity::PhotoArrived(TImageDocument& document) {
  done_.push_back(kButtonOpen);
  DocumentOpened(document);
}

bool TQLActivity::Press(ButtonNumber button) {
  // A command may itself move to another step. Its button then belongs to the page that was left
  // and must not be noted for the new one.
  const int step = step_;
  isPressRefused_ = false;
  if (!DoCommand(button)) return false;
  if (step == step_ && !isPressRefused_) done_.push_back(button);
  return true;
}

bool TQLActivity::IsDone(ButtonNumber button) const {
  const TImageView* view = ActiveImageView();
  switch (button) {
    case kButtonOpen: return step_ == 1 ? view != nullptr : WasPassed(button);
    case kButtonMagnifier: return WasPassed(button) && Tools().Current().Id() != ToolId::kZoom;
    case kButtonRectangle:
    case kButtonOval:
    case kButtonAlongEdges: {
      // A selection button is also done once the next default button after it has been used, since
      // that may have used up the selection. The button must be on the present page, or place + 1
      // would lie beyond the end.
      const std::vector<PageButton>& buttons = pages_[step_ - 1].buttons;
      const auto place = std::ranges::find(buttons, button, &PageButton::number);
      const auto next = std::find_if(place + 1, buttons.end(), std::mem_fn(&PageButton::isDefault));
      return (view && view->Document().Selection().HasSelection()) ||
             (next != buttons.end() && WasPassed(next->number));
    }
    case kButtonAccept: return false;  // it is dimmed while there is nothing to accept
    default: return WasPassed(button);
  }
}

// Whoever has used a later button of the page has no more need of this one.
bool TQLActivity::WasPassed(ButtonNumber button) const {
  // The search begins with the button itself, so its own use counts as well. Undo does not count,
  // and a button that is not on the page gives false.
  const std::vector<PageButton>& buttons = pages_[step_ - 1].buttons;
  const auto place = std::ranges::find(buttons, button, &PageButton::number);
  return std::any_of(place, buttons.end(), [&](const PageButton& later) {
    return later.number != kButtonUndo && std::ranges::count(done_, later.number) != 0;
  });
}

bool TQLActivity::DoCommand(ButtonNumber button) {
  if (!ButtonWorks(button)) return false;
  TImageView* view = ActiveImageView();
  const bool hasSelection = view && view->Document().Selection().HasSelection();
  if (button == kButtonShadow && view && !hasSelection) SelectContentOfTargetLayer(*view);
  if (button == kButtonEraser && hasSelection) DropSelection(*view);

  // The tool is put down before saving so that its pending work is in the file. If the command is
  // not carried out, the press counts as refused and Save is not marked as done.
  if (button == kButtonSave && view) {
    PutToolDown();
    isPressRefused_ = !Application().DispatchMenuCommand(kCmdSaveAs);
  } else if (PerformButton(button)) {
    if (button == kButtonColors) PostTip(kTipSmallColorChanges);
    if (button == kButtonAddGrain) PostTip(kTipHappyWithIt);
    // Here its options would only raise questions.
    if (button == kButtonAlongEdges) GetProductHooks().toolPaletteUnwanted.Emit();
    // One click rarely finds all of a sky.
    if (button == kButtonByColor) SelectProductToolMode(ProductToolMode::kByColor, SelectionMode::kAdd);
  } else {
    isPressRefused_ = true;
  }
  // A refused press is still true here, which keeps the section from trying it again; Press learns
  // of the refusal through the flag.
  return true;
}

void TQLActivity::AdjustButton(PageButton& button) const {
  // Nothing else shows that an activity without pages runs.
  if (pages_.empty() && button.number == row_.button) button.lit = true;
}

bool TQLActivity::AwaitsPhoto() const {
  // Where the activities that make something of a photo have the user fetch it.
  constexpr int kStepThatAwaitsPhoto = 3;
  return step_ == kStepThatAwaitsPhoto;
}

void TQLActivity::End() {
  PutToolDown();
  if (TImageView* view = ActiveImageView()) DropSelection(*view);
  Application().Frame().SetWorkAreaHint(GetString(kStringWorkAreaHint));
  // The tip needs a row that names one, a photo in front, and a user who got beyond the first
  // page.
  if (row_.doneTip != 0 && step_ > 1 && ActiveImageView()) PostTip(row_.doneTip);
}
