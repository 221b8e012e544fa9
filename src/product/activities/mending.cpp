/*
 * Adds to the ordinary button commands what must hold before or after them: a frame for trimming,
 * a selection for red eyes, a soft edge for a selected part, and the old size for a photo that was
 * made small. The sharing activity keeps one SmallPicture for each photo it has resized. Two
 * signals and End use that list to give sizes back.
 */
#include "product/activities/mending.h"

#include "codes/product/buttons.h"
#include "codes/product/tips.h"
#include "codes/tools/navigation.h"
#include "commands/selection/modify_selection.h"
#include "commands/transform/turn_photo.h"
#include "core/failure.h"
#include "document/image/image_document.h"
#include "document/saving/file_events.h"
#include "document/view/image_view.h"
#include "framework/application/application_base.h"
#include "product/activities/layer_work.h"
#include "product/controller/button_commands.h"
#include "product/controller/product_hooks.h"
#include "product/hold/hold_folder.h"

namespace {

constexpr int kStepWithSelection = 3;
constexpr int kSoftEdgesPerSide = 10;

}  // namespace

bool TQLTransformActivity::DoCommand(ButtonNumber button) {
  if (button != kButtonTrim) return TQLActivity::DoCommand(button);
  // The tip is left out, so a button that cannot be performed ends in a silent failure instead of
  // seeming done.
  if (!PerformButton(button, WithTip::kNo)) RaiseFailure(kErrSilent);
  return true;
}

void TQLTransformActivity::StepChanged(int) {
  const TImageView* view = ActiveImageView();
  // Steps count from 1 and pages from 0.
  const std::vector<PageButton>& buttons = Pages()[Step() - 1].buttons;
  // A step counts as one that trims if its page has the Accept button, so no step number is fixed
  // here. The frame is then proposed only if the photo has empty corners to leave out.
  const bool trims = std::ranges::count(buttons, kButtonAccept, &PageButton::number) != 0;
  if (!trims || !view || !PartWithoutEmptyCorners(*view->Document().ImageData())) return;
  if (PerformButton(kButtonTrim, WithTip::kNo)) PostTip(kTipTrimCorners);
}

bool TQLSelectionFilterActivity::DoCommand(ButtonNumber button) {
  const TImageView* view = ActiveImageView();
  if (button != kButtonRedEyes || !view || view->Document().Selection().HasSelection())
    return TQLActivity::DoCommand(button);
  // Does not return, which is why no value follows.
  AskToSelectFirst();
}

void TQLSelectionFilterActivity::End() {
  // Comes before the base class ends the activity. On step 1 the view is left as the user had it.
  if (Step() > 1 && ActiveImageView()) Application().DispatchMenuCommand(kCmdFitInWindow);
  TQLActivity::End();
}

void TQLSoftPartActivity::StepChanged(int from) {
  TImageView* view = ActiveImageView();
  if (from > Step() || Step() != kStepWithSelection || !view) return;
  const TSelection& selection = view->Document().Selection();
  // The same mask as after the last softening means that the user only came back, and a second
  // feather would blur it further. A new selection has another mask and is softened.
  if (!selection.Mask() || selection.Mask() == softened_ || selection.SelectsEverything()) return;
  const LongPoint size = selection.GetSelectionMask().rect.Size();
  // A tenth of the shorter side: a part of 600 by 400 gets 40. A side below 10 would give 0, so 1
  // is the least.
  TidyUp(NewFeatherSelectionCommand(*view, std::max(std::min(size.v, size.h) / kSoftEdgesPerSide, 1)));
  // Read after the command, since this has to be the softened mask that is compared next time.
  softened_ = selection.Mask();
}

TQLSharingActivity::TQLSharingActivity(const ActivityRow& row)
    : TQLTransformActivity(row),
      closing_(
          Application().Hooks().documentCloses.Connect([this](auto& document) { GiveSizeBackTo(document); })),
      writing_(GetFileEvents().willWrite.Connect([this](TImageDocument& photo, auto&, auto& file) {
        // Other files may receive the small picture, as that is what it was made for.
        if (photo.Safety().IsHome(file) || IsInHoldFolder(file)) GiveSizeBackTo(photo);
      })) {}

bool TQLSharingActivity::DoCommand(ButtonNumber button) {
  TImageView* view = ActiveImageView();
  const bool resizes = button == kButtonChangeSize || button == kButtonScreenSize;
  // If the activity names no side to share, this is an ordinary change of size, and nothing is
  // remembered to be given back.
  if (!resizes || !view || SideToShare() == 0) return TQLTransformActivity::DoCommand(button);
  bool isTaken = false;
  TImageDocument& photo = view->Document();
  auto small = std::ranges::find_if(small_, [&](const SmallPicture& known) { return known.IsOf(photo); });
  // A photo that is resized again uses its old entry, so it does not get a second one.
  if (small == small_.end()) small = small_.emplace(small);
  small->Make(photo, [&] { isTaken = TQLTransformActivity::DoCommand(button); });
  return isTaken;
}

void TQLSharingActivity::End() {
  TQLTransformActivity::End();
  for (SmallPicture& small : small_) small.GiveSizeBack();
}

void TQLSharingActivity::GiveSizeBackTo(const TDocument& photo) {
  for (SmallPicture& small : small_) {
    if (small.IsOf(photo)) small.GiveSizeBack();
  }
}
