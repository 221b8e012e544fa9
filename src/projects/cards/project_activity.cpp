/*
 * Carries what card and calendar activities have in common: reaching a step, picking a design,
 * opening it as a project and filling it with photos. When a step is reached, StepChanged either
 * posts a tip about what is missing or, with no project open, presses the step's design button for
 * the user. The picker hands the chosen file to a callback given by the derived class. Whether a
 * project is in front is asked afresh each time, since the user can close or switch windows
 * between any two steps.
 */
#include "projects/cards/project_activity.h"

#include <algorithm>
#include <utility>

#include "codes/app.h"
#include "codes/product/buttons.h"
#include "codes/product/galleries.h"
#include "codes/product/pages.h"
#include "codes/product/tips.h"
#include "codes/projects/calendars.h"
#include "codes/projects/cards.h"
#include "commands/layers/placeholder.h"
#include "document/image/image_document.h"
#include "document/image/project_pages.h"
#include "document/view/image_view.h"
#include "foundation/resources/resources.h"
#include "framework/application/application_base.h"
#include "framework/menus/menu_commands.h"
#include "framework/windows/alert.h"
#include "platform/frame.h"
#include "product/controller/product_hooks.h"
#include "product/galleries/design_picker.h"
#include "product/galleries/photo_gallery.h"
#include "product/placing/place_photo.h"
#include "projects/templates/open_project.h"

namespace {

constexpr int kFirstWorkingStep = 2;
// Each is what its step is for, so that whoever comes there need not press it.
constexpr ButtonNumber kDesignButtons[] = {kButtonShowDesigns, kButtonShowCardDesigns,
                                           kButtonShowCalendarDesigns};

// Tells whether some place in the project is filled, or with false, whether some place is still
// free. A project without places gives false to both questions.
bool HasPlace(const TImageDocument& project, bool withPhoto) {
  return std::ranges::any_of(project.ImageData()->Layers(), [&](const LayerEntry& entry) {
    return entry.layer->HasPlacementRect() && HoldsPhoto(*entry.layer, project) == withPhoto;
  });
}

}  // namespace

TQLProjectActivity::TQLProjectActivity(const ActivityRow& row) : TQLActivity(row), steps_(row.steps) {
  Application().Frame().SetWorkAreaHint(GetString(kStringMakingHint));
}

ActivityRow TQLProjectActivity::Row(ButtonNumber button, decltype(ActivityRow::make) make,
                                    std::vector<ButtonNumber> ownButtons) {
  return {.button = button,
          .make = make,
          .firstStepCheck = FirstStepCheck::kCloseAll,
          .flattening = FirstStepFlattening::kKeepLayers,
          .ownButtons = std::move(ownButtons)};
}

PageNumber TQLProjectActivity::ShownStep() const {
  // Step 1 is the first page, which has no entry in steps_; step 3 is therefore steps_[1].
  return Step() < kFirstWorkingStep ? 0 : steps_.at(Step() - kFirstWorkingStep);
}

// Both lists must change together, because ShownStep looks up the activity's current step in
// steps_.
void TQLProjectActivity::LeaveOutStep(PageNumber page) {
  std::erase(steps_, page);
  ReplaceStepsFrom(kFirstWorkingStep, steps_);
}

// The pointer belongs to the view's document, so ask again after anything that may have closed a
// window.
TImageDocument* TQLProjectActivity::FrontProject() {
  const TImageView* view = ActiveImageView();
  return view && IsTemplateProject(view->Document()) ? &view->Document() : nullptr;
}

void TQLProjectActivity::StepChanged(int from) {
  CloseDesignPicker();
  // Going back only closes the picker; tips and designs are for moving forward.
  if (from > Step()) return;
  const TipNumber missing = TipOnArrival();
  if (missing != 0) PostTip(missing);
  // With something missing, the tip comes alone. With a project already in front, a new design
  // would be refused anyway.
  if (missing == 0 && !FrontProject()) ShowDesignsOfStep();
}

void TQLProjectActivity::ShowDesignsOfStep() {
  // Pages() includes the first page and steps count from 1, so step 3 is page index 2.
  const std::vector<PageButton>& buttons = Pages().at(Step() - 1).buttons;
  const auto show = std::ranges::find_first_of(buttons, kDesignButtons, {}, &PageButton::number);
  // DoCommand is virtual, so the derived class opens its own designs just as if the button had
  // been pressed.
  if (show != buttons.end()) DoCommand(show->number);
}

TipNumber TQLProjectActivity::TipOnArrival() const {
  // TakesPhotos has to come first: it ensures that there is a project to dereference.
  return TakesPhotos() && HasPlace(*FrontProject(), false) ? kTipNextFreePlace : 0;
}

TipNumber TQLProjectActivity::TipWhenDone(const TImageDocument& project) const {
  return ProjectOf(project).settings.sku.empty() ? kTipProjectReady : kTipFillSheet;
}

void TQLProjectActivity::AdjustButton(PageButton& button) const {
  if (std::ranges::count(kDesignButtons, button.number) > 0) button.lit = IsDesignPickerShown();
}

// A design, or the gallery, may have been looked at and nothing chosen.
bool TQLProjectActivity::IsDone(ButtonNumber button) const {
  if (std::ranges::count(kDesignButtons, button) > 0) return FrontProject() != nullptr;
  const bool isPressed = TQLActivity::IsDone(button);
  if (button != kButtonOpen || !TakesPhotos()) return isPressed;
  // One photo placed is enough, even with two of three places still free. Pressing the button
  // without placing anything counts only if the design has no places at all.
  return HasPlace(*FrontProject(), true) || (isPressed && !HasPlace(*FrontProject(), false));
}

void TQLProjectActivity::End() {
  // The picker's callback may hold this activity, so it goes first.
  CloseDesignPicker();
  TQLActivity::End();
  if (Step() > 1 && FrontProject()) PostTip(TipWhenDone(*FrontProject()));
}

bool TQLProjectActivity::TakesPhotos() const {
  return ShownStep() == kPageStepPhotos && FrontProject();
}

bool TQLProjectActivity::TakeOpenedFile(const std::filesystem::path& file) {
  if (!TakesPhotos()) return false;
  PlacePhotoInProject(file);
  return true;
}

bool TQLProjectActivity::TakeAcquiredPhoto(TImageDocument& photo) {
  if (!TakesPhotos()) return false;
  // An acquired photo is saved to the scans gallery and not placed at once; an opened file, by
  // contrast, goes straight into the project.
  SaveIntoBrowserPhotoFolder(photo, GetIndexedString(kTextScansGallery));
  return true;
}

void TQLProjectActivity::ShowTemplatePicker(const std::vector<TemplateEntry>& designs, Chooser choose) {
  if (designs.empty()) {
    // Taking an error code makes a missing folder answer false instead of throwing, and so selects
    // the alert about missing templates.
    std::error_code missing;
    return AlertNotice(std::filesystem::is_directory(TemplateFolder(), missing) ? kAlertNoDesigns
                                                                                : kAlertTemplatesMissing);
  }
  std::vector<ThumbEntry> entries;
  for (const auto& [name, path, preview] : designs) entries.push_back({path, name, preview});
  CloseAllGalleries();
  ShowDesignPicker(std::move(entries), [choose = std::move(choose)](const ThumbEntry& design) {
    // Copied before the picker closes, since the entry passed in may belong to it.
    const std::filesystem::path file = design.file;
    CloseDesignPicker();
    choose(file);
    InvalidateMenuState();
  });
}

void TQLProjectActivity::PickForNewProject(const std::vector<TemplateEntry>& designs, Chooser choose) {
  // Checked when the picker is asked for, before the designs are looked at.
  if (FrontProject()) return AlertNotice(kAlertProjectIsOpen);
  ShowTemplatePicker(designs, std::move(choose));
}

void TQLProjectActivity::OpenTemplateAsProject(const std::filesystem::path& file, TipNumber tip) {
  OpenTemplateProject({{file}});
  PostTip(tip);
}
