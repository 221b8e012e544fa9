/*
 * Shows the help pages and moves between them. ShowTopic, a link and a choice in the list go
 * through GoTo, which keeps the page being left in history_; Search and GoBack call ShowPage
 * directly and add nothing there. ListPages fills listed_ and list_ together, so a row of one is
 * an index into the other. The page pointers lead into book_, which does not change once it is
 * built.
 */
#include "shell/help/help_window.h"

#include <algorithm>
#include <iterator>
#include <sstream>

#include "codes/shell/help.h"
#include "foundation/resources/resources.h"
#include "platform/desktop.h"
#include "platform/image.h"

namespace {

namespace look = platform::look;

constexpr int kHelpListWidth = 236;
constexpr LongPoint kUsualHelpSize = {660, 880};
constexpr LongPoint kSmallestHelpSize = {320, 640};
constexpr LongPoint kLargestHelpSize = {10000, 10000};

}  // namespace

HelpWindow::HelpWindow(platform::WindowKind kind)
    : Window({.kind = kind, .resizable = true}),
      back_(GetIndexedString(kTextHelpBack)),
      close_(GetIndexedString(kTextHelpClose)) {
  searchLabel_.SetCaption(GetIndexedString(kTextHelpSearch));
  close_.SetCancel(true);
  for (platform::Control* control :
       std::initializer_list<platform::Control*>{&searchLabel_, &search_, &list_, &pane_, &back_, &close_}) {
    control->SetWindow(this);
  }

  search_.onEdit = [this] { Search(); };
  search_.onKey = [this](const platform::KeyEvent& key) {
    if (key.key == platform::Key::kDown) list_.TakeFocus();
    return key.key == platform::Key::kDown;
  };
  list_.onSelect = [this] { ListedPageChosen(); };
  pane_.onLink = [this](const std::string& target) {
    if (const HelpPage* page = book_.PageNamed(target)) GoTo(*page);
  };
  back_.onClick = [this] { GoBack(); };
  close_.onClick = [this] { OnCloseRequest(); };

  SetTitle(GetIndexedString(kTextHelpTitle));
  SetBackground(look::kFace);
  // Sizes give the height first. The usual 660 by 880 shrinks to what the screen allows, but not
  // below 320 by 640: a limit of 600 by 800 is taken as it is.
  SetSize(LongRect::FromPoints(kSmallestHelpSize, kUsualHelpSize).Pin(platform::LargestDialogSize()));
  SetSizeLimits(kSmallestHelpSize, kLargestHelpSize);
  // Places the controls for the first size. The label must have its caption by now, since its
  // width is measured.
  OnResize();
}

void HelpWindow::ShowTopic(int32_t topic) {
  // ListPages reads the search field, so the field is emptied first. Then all pages are listed,
  // and GoTo finds a row to mark for the topic's page.
  search_.SetText("");
  ListPages();
  GoTo(book_.PageOf(topic));
  if (!IsShown()) Show();
  Activate();
  pane_.TakeFocus();
}

void HelpWindow::StartSearch() {
  // After a search that found nothing page_ is null, and the contents come up instead. ShowTopic
  // gives the focus to the pane, so the field can take it only afterwards.
  ShowTopic(page_ ? page_->topic : kHelpContents);
  search_.TakeFocus();
}

void HelpWindow::OnPaint(const Region& /*update*/) {
  Content().Fill(platform::kBlackPixel | look::kFace);
}

void HelpWindow::OnResize() {
  constexpr int kMargin = look::kDialogMargin;
  constexpr int kListRight = kMargin + kHelpListWidth;
  constexpr int kPaneLeft = kListRight + look::kGroupGap;
  constexpr int kSearchBottom = kMargin + look::kFieldHeight;
  constexpr LongPoint kButtonSize = {look::kButtonHeight, look::kButtonMinimumWidth};
  const int right = Size().h - kMargin;
  const int bottom = Size().v - kMargin;
  const int buttonTop = bottom - kButtonSize.v;
  // Label and field share the width of the list, so a longer caption leaves a shorter field.
  const int labelRight =
      kMargin + platform::Font(platform::FontSpec{}).Width(searchLabel_.Text()) + look::kGap;

  searchLabel_.SetBounds({kMargin, kMargin, kSearchBottom, labelRight});
  search_.SetBounds({kMargin, labelRight, kSearchBottom, kListRight});
  list_.SetBounds({kSearchBottom + look::kGap, kMargin, bottom, kListRight});
  pane_.SetBounds({kMargin, kPaneLeft, buttonTop - look::kGroupGap, right});
  back_.SetBounds(LongRect::At({buttonTop, kPaneLeft}, kButtonSize));
  close_.SetBounds(LongRect::At({buttonTop, right - kButtonSize.h}, kButtonSize));
}

// The pages that flit by while the user types are nothing to go back to.
void HelpWindow::Search() {
  ListPages();
  ShowPage(listed_.empty() ? nullptr : listed_.front());
}

void HelpWindow::ListPages() {
  listed_ = book_.Search(SoughtWords());
  while (list_.Count() > 0) list_.Remove(0);
  for (const HelpPage* page : listed_) list_.Insert(list_.Count(), page->Title());
}

void HelpWindow::ListedPageChosen() {
  const std::vector<int> rows = list_.SelectedRows();
  if (!rows.empty()) GoTo(*listed_[rows.front()]);
}

void HelpWindow::GoTo(const HelpPage& page) {
  // Going to the page that is already shown adds no step back, nor does leaving an empty search
  // result.
  if (page_ && page_ != &page) history_.push_back(page_);
  ShowPage(&page);
}

void HelpWindow::GoBack() {
  if (history_.empty()) return;
  const HelpPage* page = history_.back();
  history_.pop_back();
  ShowPage(page);
}

void HelpWindow::ShowPage(const HelpPage* page) {
  page_ = page;
  pane_.SetMarkdown(page ? page->markdown : GetIndexedString(kTextHelpNothingFound));
  if (page) pane_.Highlight(SoughtWords());
  list_.ClearSelection();
  list_.SetSelected(static_cast<int>(std::ranges::find(listed_, page) - listed_.begin()), true);
  // GoTo and GoBack change history_ before they call this, so the button fits the page that is now
  // shown.
  back_.SetEnabled(!history_.empty());
}

std::vector<std::string> HelpWindow::SoughtWords() const {
  // Splits at white space. A blank field gives no words, and for those the book returns all pages.
  std::istringstream text(search_.Text());
  return {std::istream_iterator<std::string>(text), {}};
}
