#pragma once

#include <filesystem>
#include <memory>
#include <vector>

#include "core/signal.h"
#include "framework/events/root_object.h"
#include "product/controls/page.h"
#include "product/controls/page_tabs.h"

class TImageDocument;
class TImageView;
class TQLActivity;
struct ActivityRow;

template <typename Activity = TQLActivity>
std::unique_ptr<TQLActivity> MakeActivity(const ActivityRow& row);

// What happens to the open photos when the first page is left.
enum class FirstStepCheck { kNone, kCloseAll, kKeepFront, kLeaveOthersOpen };
// Whether the layers of that one photo, and of any that is opened later, are merged.
enum class FirstStepFlattening { kKeepLayers, kMerge, kMergeWithWords };

// A row of activity_table.cpp, for an activity that needs more than its steps.
struct ActivityRow {
  ButtonNumber button;
  std::unique_ptr<TQLActivity> (*make)(const ActivityRow&) = MakeActivity<TQLActivity>;
  FirstStepCheck firstStepCheck = FirstStepCheck::kKeepFront;
  FirstStepFlattening flattening = FirstStepFlattening::kMerge;
  // Those of its buttons that work only because its class knows them.
  std::vector<ButtonNumber> ownButtons = {};
  PageNumber firstPage = 0;  // if it is not the usual one
  TipNumber doneTip = 0;
  int sideToShare = 0;  // in pixels: the longer side of a photo that is made to be sent or shown
  // Between the first page and Done, as resources/ gives them. Without any, the section stays in the strip.
  std::vector<PageNumber> steps = {};
};

// Leads the user through one task, page by page. Steps count from 1, which is the first page; the tabs number
// the pages after that. Most activities need nothing but their pages: a subclass is for one that gives a
// button a meaning of its own, or has work to do between two steps.
class TQLActivity : public TRootObject {
public:
  explicit TQLActivity(const ActivityRow& row);

  const std::vector<Page>& Pages() const { return pages_; }
  // One for each page, and Done.
  std::vector<PageTab> Tabs() const;
  int Step() const { return step_; }
  int SideToShare() const { return row_.sideToShare; }
  // Only to a neighbour, and never back to the first page. Leaving that may be cancelled, which fails
  // silently.
  void GoToStep(int step);

  // One of the page that is shown. False leaves it to the section.
  bool Press(ButtonNumber button);
  // False leaves the button to the section. An override passes on what it does not take, and fails silently
  // if it can't do its work.
  virtual bool DoCommand(ButtonNumber button);
  // Before a button is shown: to dim it, light it or give it another title.
  virtual void AdjustButton(PageButton& button) const;
  // By Done or by a section's button, at any step. An override ends by calling this one, which puts down the
  // tool and the selection.
  virtual void End();

  // Asked while a photo is open already.
  virtual bool AllowsAnotherDocument() const { return false; }
  // Before a file is opened. True when the activity has dealt with it in another way.
  virtual bool TakeOpenedFile(const std::filesystem::path&) { return false; }
  // A scan, still without a view. True when the activity has kept a copy of it, so that it need not open.
  virtual bool TakeAcquiredPhoto(TImageDocument&) { return false; }
  // It has been read and has its view, but is not shown yet. False lets go of it.
  virtual bool PrepareOpenedDocument(TImageDocument& document);
  // Its window is the active one.
  void PhotoArrived(TImageDocument& document);
  // Whether the photo that is opened now is the one that the present step is for, so that the user is told to
  // carry on.
  virtual bool AwaitsPhoto() const;
  // After a JPEG of this photo has been saved: whether to remind the user that it is smaller than their
  // original.
  virtual bool WantsCloseTip(const TImageDocument&) const { return false; }

  // Whether the work of one of the page's main buttons has been done, so that the next one stands out.
  virtual bool IsDone(ButtonNumber button) const;

protected:
  // The photo in front. Without one it tells the user so, and fails silently.
  static TImageView& PhotoToWorkOn();

  // Drops a trim frame, and keeps what has been done with handles.
  static void PutToolDown();
  virtual void DocumentOpened(TImageDocument&) {}
  virtual bool CanGoToStep(int step) const;
  // For one that tells its own layers by their places. Hidden layers, which merging leaves, are then taken
  // out of the photo; its file or the tray still has them.
  virtual bool NeedsSingleLayer() const { return false; }
  // Step() is still the old one, and stays so if this fails.
  virtual void PrepareStep(int /*step*/) {}
  // Step() is the new one. The tool has been put down, and what that posted is done.
  virtual void StepChanged(int /*from*/) {}
  // For an activity whose steps are not always those of its row. `step` lies ahead.
  void ReplaceStepsFrom(int step, const std::vector<PageNumber>& steps);

private:
  void LeaveFirstStep() const;
  void MergeLayers(TImageView& view) const;
  bool WasPassed(ButtonNumber button) const;

  const ActivityRow& row_;
  std::vector<Page> pages_;
  int step_ = 1;
  std::vector<ButtonNumber> done_;  // at this step
  bool isPressRefused_ = false;     // or cancelled
  Connection placing_;
};

template <typename Activity>
std::unique_ptr<TQLActivity> MakeActivity(const ActivityRow& row) {
  return std::make_unique<Activity>(row);
}

// Those that work, be it through the row.
Page WithWorkingButtons(Page page, const ActivityRow& row);
