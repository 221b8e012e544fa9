/*
 * Steers the guided face from three pieces of state: the open section, the running activity and
 * the page shown in each section. Presses in the column, on the page and on the tabs are posted,
 * and run later from the event loop as Perform or TabClicked. These change the state, and Refresh
 * then builds the column, the page and the tabs from it afresh. Refresh needs an entry in panels_
 * for the open section, which Start makes for null and ShowSection for the others.
 */
#include "product/controller/product_app.h"

#include <algorithm>
#include <utility>

#include "codes/menus.h"
#include "codes/product/buttons.h"
#include "codes/product/controller.h"
#include "codes/product/pages.h"
#include "codes/product/tips.h"
#include "document/view/image_view.h"
#include "foundation/resources/resources.h"
#include "framework/application/application_base.h"
#include "framework/events/command.h"
#include "framework/features/features.h"
#include "framework/menus/menu_commands.h"
#include "framework/views/modal_view_handler.h"
#include "framework/windows/alert.h"
#include "product/activities/activity_table.h"
#include "product/controller/button_commands.h"
#include "product/controller/button_keys.h"
#include "product/controller/product_hooks.h"
#include "product/controls/section_column.h"
#include "product/controls/strip.h"
#include "tools/base/tool_box.h"

namespace {

constexpr int kAnswerFinish = 4;

// A press runs after the handling of its click, and never in the middle of another.
class TPressCommand : public TCommand {
public:
  // Its work may do anything, also post commands of its own; the press itself counts as no change
  // to a document.
  explicit TPressCommand(std::function<void()> work)
      : TCommand(0, nullptr, kChangesNothing), work_(std::move(work)) {}

  bool IsReady() const override { return !Application().Modal().InModalState(); }
  void DoIt() override { work_(); }

private:
  std::function<void()> work_;
};

// Among the activities of a section stand a few quick fixes, which speak more gently than the Tools.
void PerformQuickFix(ButtonNumber button) {
  // These four need a photo and say so if there is none. Other buttons go straight to their
  // command, and the tips follow only if it was carried out.
  const bool isFix = button == kButtonFixAutomatically || button == kButtonBrightness ||
                     button == kButtonColors || button == kButtonRemoveDust;
  if (isFix && !ActiveImageView()) return AdviseOrAlert(kTipNoPhoto, kAlertNoPhotoToChange);
  if (!PerformButton(button)) return;
  if (button == kButtonColors) PostTip(kTipSmallColorChanges);
  if (button == kButtonRemoveDust) PostTip(kTipHappyWithIt);
}

}  // namespace

void PostPress(std::function<void()> work) {
  PostEvent(std::make_unique<TPressCommand>(std::move(work)));
}

TQLProductApp& ProductApp() {
  return GetFeatures().Shared<TQLProductApp>();
}

// Defined here because the header merely declares the classes that the unique_ptr members own, and
// they must be complete to be deleted.
TQLProductApp::TQLProductApp() = default;
TQLProductApp::~TQLProductApp() = default;

void TQLProductApp::Start() {
  column_ = std::make_unique<TQLMainButtonPalette>();
  column_->Buttons().SetSections(OfferedPage(kPageSections).buttons);
  column_->Show();
  strip_ = std::make_unique<TQLPalette>();
  strip_->Show();
  // Holds references to the three bars, so the column and the strip have to be there first.
  keys_ = std::make_unique<ButtonKeys>(column_->Buttons(), strip_->Tabs(), strip_->Panel());

  // The index is turned into a button number at once, not when the posted press runs, because the
  // page may show other buttons by then.
  connections_.push_back(column_->Buttons().pressed.Connect(
      [this](int index) { DoCommand(column_->Buttons().Sections()[index].number); }));
  connections_.push_back(strip_->Panel().pressed.Connect(
      [this](int index) { DoCommand(strip_->Panel().ShownPage().buttons[index].number); }));
  connections_.push_back(
      strip_->Tabs().pressed.Connect([this](int index) { PostPress([this, index] { TabClicked(index); }); }));
  connections_.push_back(Application().Hooks().menusSetUp.Connect([this] {
    // A dialog greys all commands, which is no news to the user.
    if (!Application().Modal().InModalState()) Refresh();
  }));

  // Must come before ShowSection, which would otherwise look up the pages of a null section.
  panels_[nullptr].pages = {OfferedPage(kPageWelcome)};
  ShowSection(nullptr);
}

void TQLProductApp::DoCommand(ButtonNumber button) {
  PostPress([this, button] { Perform(button); });
}

void TQLProductApp::Perform(ButtonNumber button) {
  // Cleared at the beginning, so that advice given in the course of this press stays until the
  // next one.
  advice_.clear();
  if (const Section* section = FindSection(button)) {
    if (!activity_) return ToggleSection(*section);
    if (!MayLeaveActivityFor(*section)) return;
    // While an activity runs, a section button opens its section even if that is the one already
    // open; it toggles only without an activity.
    EndCurrentActivity();
    return ShowSection(section);
  }
  // The activity has the first say. If it answers false, the press goes on as if none were
  // running.
  if (activity_ && activity_->Press(button)) return;

  if (section_ && section_->kind == Section::Kind::kActivities) {
    const ActivityRow* row = FindOfferedActivity(button);
    return row ? StartActivity(*row) : PerformQuickFix(button);
  }
  // The Tools have no button of their own to accept a frame with.
  const bool acceptsFrame =
      button == kButtonTrim && RunningOperation() && Tools().Current().Id() == ToolId::kCrop;
  // While a crop is under way, Trim means that the frame is accepted; at other times it goes to
  // its own command.
  PerformButton(acceptsFrame ? kButtonAccept : button);
}

// Whoever goes for a photo at the first step has not really begun.
bool TQLProductApp::MayLeaveActivityFor(const Section& section) {
  // From step 2, Get Photo still leaves without a question, but any other section asks. From step
  // 3 on, all of them ask.
  const int lastFreeStep = section.button == kButtonGetPhoto ? 2 : 1;
  return activity_->Step() <= lastFreeStep || AlertWithAnswer(kAlertFinishActivity) == kAnswerFinish;
}

void TQLProductApp::ToggleSection(const Section& section) {
  // The second test also counts the Tools as open when the open section is a different one of the
  // same kind.
  const bool isOpen = section_ == &section || (section.button == kButtonTools && AreFullMenusForced());
  ShowSection(isOpen ? nullptr : &section);
}

void TQLProductApp::ShowSection(const Section* section) {
  // Pages are made the first time a section is shown and then kept, so a section opens again at
  // the tab where it was left.
  if (!panels_.contains(section)) panels_[section].pages = OfferedPages(*section);
  section_ = section;
  GetProductHooks().toolPaletteUnwanted.Emit();
  UpdateMenuBar();
  Refresh();
}

void TQLProductApp::StartActivity(const ActivityRow& row) {
  EndCurrentActivity();
  activity_ = row.make(row);
  // An activity without pages starts quietly, and the strip goes on showing the section.
  if (ShowsActivity()) GetProductHooks().activityBegun.Emit();
  Refresh();
}

void TQLProductApp::EndCurrentActivity() {
  if (!activity_) return;
  activity_->End();
  // This can be called from within the activity's own code, so it must not be deleted here. Moving
  // it out leaves activity_ null, and ShowSection then draws the section's page again.
  Application().FreeLater(std::move(activity_));
  ShowSection(section_);
}

// An activity with pages decides alone. Without one, the user's option is enough, and an activity
// without pages can add its yes to that but not forbid it.
bool TQLProductApp::CurrentActivityAllowsDocument() const {
  if (activity_ && activity_->AllowsAnotherDocument()) return true;
  return !ShowsActivity() && GetProductOptions().severalDocuments;
}

bool TQLProductApp::ShowsActivity() const {
  return activity_ && !activity_->Pages().empty();
}

void TQLProductApp::TabClicked(int index) {
  advice_.clear();
  if (ShowsActivity()) {
    // The tab after the last page ends the activity. With three pages, indexes 0 to 2 lead to
    // steps 1 to 3, and index 3 is the end.
    if (index == std::ssize(activity_->Pages())) return EndCurrentActivity();
    activity_->GoToStep(index + 1);
    return Refresh();
  }
  EndCurrentActivity();  // without pages of its own, it would go on unseen
  SectionPanel& panel = panels_.at(section_);
  // An index past the pages is the closing tab that TabsOfSection adds, and leads to the section
  // named by closesTo.
  if (index >= std::ssize(panel.pages)) return ShowSection(FindSection(section_ ? section_->closesTo : 0));
  panel.current = index;
  GetProductHooks().toolPaletteUnwanted.Emit();
  if (section_ && section_->button == kButtonTools) SetCurrentTool(ToolId::kDefault);
  Refresh();
}

std::vector<PageTab> TQLProductApp::TabsOfSection() {
  using enum PageTab::State;
  const SectionPanel& panel = panels_.at(section_);
  std::vector<PageTab> tabs;
  for (const Page& page : panel.pages) tabs.push_back({page.title});
  // Needs at least one page, and throws if there is none. The start page isn't a choice among
  // tabs, so its title is a heading.
  tabs.at(panel.current).state = section_ ? kCurrent : kHeading;
  if (section_ && section_->closesTo != 0) tabs.push_back({GetIndexedString(kTextCloseTab)});
  return tabs;
}

void TQLProductApp::Refresh() {
  std::vector<PageButton> sections = column_->Buttons().Sections();
  for (PageButton& button : sections)
    button.lit = section_ && (button.number == section_->button || button.number == section_->litInColumn);
  column_->Buttons().SetSections(std::move(sections));

  const SectionPanel& panel = panels_.at(section_);
  // Steps count from 1 and pages from 0. The page is a copy: what is dimmed or lit below lasts
  // until the next refresh and leaves the stored page as it was.
  Page page = ShowsActivity() ? activity_->Pages().at(activity_->Step() - 1) : panel.pages.at(panel.current);
  page.advice = advice_;
  // One thing at a time stands out: first what this page is for, button by button, then the step after it.
  const auto isDone = [this](ButtonNumber button) {
    return ShowsActivity() ? activity_->IsDone(button) : button == kButtonGetPhoto && ActiveImageView();
  };
  bool awaitsButton = false;
  for (PageButton& button : page.buttons) {
    // The order matters: the command's state comes first, the activity may then overrule it, and
    // only after both is it known whether the button is dimmed.
    MirrorCommandState(button);
    if (activity_) activity_->AdjustButton(button);
    // Of three default buttons, the first done and the others not, just the second stands out. A
    // dimmed one is passed over, so that the user isn't sent to a button that can't be pressed.
    button.standsOut = button.isDefault && !awaitsButton && !button.dimmed && !isDone(button.number);
    awaitsButton |= button.standsOut;
  }
  std::vector<PageTab> tabs = ShowsActivity() ? activity_->Tabs() : TabsOfSection();
  for (PageTab& tab : tabs) {
    // The next step's tab is held back while a button on this page still waits to be pressed.
    if (awaitsButton && tab.state == PageTab::State::kNext) tab.state = PageTab::State::kPlain;
  }
  strip_->Panel().ShowPage(std::move(page));
  strip_->Tabs().SetTabs(std::move(tabs));
}

void TQLProductApp::SetFullMenus(bool wanted) {
  GetProductOptions().fullMenus = wanted;
  UpdateMenuBar();
}

bool TQLProductApp::AreFullMenusForced() const {
  return section_ && section_->kind == Section::Kind::kTools;
}

void TQLProductApp::UpdateMenuBar() {
  const MenuBarNumber bar =
      GetProductOptions().fullMenus || AreFullMenusForced() ? kMenuBarFull : kMenuBarShort;
  // The bar is set only when its number changes, but the state of the menus is renewed each time,
  // since a section or an option may have changed without it.
  if (std::exchange(menuBar_, bar) != bar) Application().SetMenuBar(bar);
  InvalidateMenuState();
}
