/*
 * Lays out, draws and tracks the tabs and buttons at the top of a palette. Neither is stored: both
 * are computed afresh from the state of the palette for drawing, for hit testing and for the named
 * parts, so these agree with each other. What is kept is the hovered and the pressed button and
 * the zoom icon last noted, and a change in one of them asks for a redraw. A press goes to a
 * button first, then to a tab, and on the bare part it drags the palette.
 */
#include "framework/palettes/palette_title.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>
#include <utility>

#include "foundation/resources/resources.h"
#include "framework/events/command_popup.h"
#include "framework/events/event_loop.h"
#include "framework/palettes/float_palette.h"
#include "framework/palettes/palette_drags.h"
#include "framework/palettes/palette_drawing.h"
#include "framework/palettes/palette_panel.h"
#include "framework/windows/alert.h"
#include "graphics/drawing/drawing.h"

namespace look = platform::look;

namespace {

constexpr LongPoint kTitleButtonSize = {TPaletteTitle::kBareHeight, 20};
constexpr int32_t kTitleMargin = 5;
constexpr int32_t kTabPadding = 6;
constexpr int32_t kTabMarkHeight = 2;

// Holding the button for so long, or moving further than this, takes hold of a tab.
constexpr platform::Ticks kFrontTabDelay = 15;
constexpr platform::Ticks kBackTabDelay = 60;
constexpr int32_t kTabSlack = 10;

// Takes events until the press is decided, so the release is used up here and the caller must act
// on the result. Release is tested first: a button let go is a click, however late or far away.
// Otherwise a move of 10 in either direction is still within the slack, and 11 makes it a drag.
bool TabPressBecomesDrag(const platform::MouseEvent& press, platform::Ticks delay) {
  for (;;) {
    const platform::MouseEvent event = platform::NextDragEvent();
    if (event.action == platform::MouseEvent::Action::kUp) return false;
    const LongPoint way = event.screenPoint - press.screenPoint;
    if (std::max(std::abs(way.v), std::abs(way.h)) > kTabSlack || event.when - press.when > delay)
      return true;
  }
}

}  // namespace

TPaletteTitle::TPaletteTitle(TFloatPalette& palette)
    : palette_(palette), menusSetUp_(EventLoop().Hooks().menusSetUp.Connect([this] { FollowMenus(); })) {}

void TPaletteTitle::FollowMenus() {
  const std::vector<Button> buttons = Buttons();
  // The result of the search is used unchecked, which holds because each branch in Buttons() adds
  // one zoom button.
  const IconNumber icon = std::ranges::find(buttons, Action::kZoom, &Button::action)->icon;
  if (std::exchange(drawnZoomIcon_, icon) != icon) InvalidateAll();
}

std::vector<TPaletteTitle::Button> TPaletteTitle::Buttons() const {
  std::vector<Button> buttons = {{Action::kClose, kIconPaletteClose, kTextClosePalette}};
  if (palette_.IsCollapsed()) {
    buttons.push_back({Action::kZoom, kIconPaletteExpand, kTextExpandPalette});
  } else if (palette_.NextZoomState() == PaletteZoom::kFull) {
    buttons.push_back({Action::kZoom, kIconPaletteFit, kTextFitPalette});
  } else {
    buttons.push_back({Action::kZoom, kIconPaletteCollapse, kTextCollapsePalette});
  }
  const TPalettePanel* panel = palette_.GetActivePanel();
  if (panel && panel->Description().popoutMenu != 0) {
    buttons.push_back({Action::kMenu, kIconPaletteMenu, kTextPaletteMenu});
  }
  // The boxes go leftwards from the right margin in the order of the list. In a title 200 wide
  // they begin at 175, 155 and, with a menu, 135. ComputeTabs relies on the last one being the
  // leftmost.
  int32_t left = Size().h - kTitleMargin;
  for (Button& button : buttons) button.box = LongRect::At({0, left -= kTitleButtonSize.h}, kTitleButtonSize);
  return buttons;
}

std::optional<TPaletteTitle::Button> TPaletteTitle::ButtonAt(LongPoint point) const {
  for (const Button& button : Buttons()) {
    // A box is 18 high, but the 6 below it down to the lower edge of the title belong to the
    // button as well.
    if (button.box.PlusSides({0, 0, kHeight - kBareHeight, 0}).ContainsPoint(point)) return button;
  }
  return std::nullopt;
}

std::string TPaletteTitle::NameOf(const Button& button) const {
  return ExpandParamText(GetIndexedString(button.name), {palette_.GetTitle()});
}

// Where there is too little room, the widest of the tabs behind give way first, and the front one last.
std::vector<TPaletteTitle::Tab> TPaletteTitle::ComputeTabs() const {
  constexpr int32_t kNarrowest = 4 * kTabPadding;
  const auto pages = palette_.Pages();
  std::vector<int32_t> widths;
  for (const TPalettePanel* page : pages) {
    widths.push_back(MeasureLabel(page->GetPanelTitle(), kFaceBold) + 2 * kTabPadding);
  }
  // The tabs start at the left margin and may reach up to the leftmost button: if that begins at
  // 135, there is room for 130.
  const int32_t room = std::max(Buttons().back().box.left - kTitleMargin, 0);
  const auto front = std::ranges::find(pages, palette_.GetActivePanel()) - pages.begin();
  // Takes the width by reference, because the front tab is recognised by its address in the
  // vector. It counts as no wider than 24, so it is not chosen while a tab behind is wider than
  // that.
  const auto readiness = [&](const int32_t& width) {
    return &width == widths.data() + front ? std::min(width, kNarrowest) : width;
  };
  // Takes one unit at a time from the tab that ranks widest. With a front tab of 80, others of 60
  // and 40 and room for 130, the excess is 50: the 60 shrinks to 40, then both go down to 25, and
  // the front one keeps its 80. If they had to go below 24, the front one would give way too.
  for (int32_t excess = std::reduce(widths.begin(), widths.end()) - room; excess > 0; --excess) {
    --*std::ranges::max_element(widths, {}, readiness);
  }

  std::vector<Tab> tabs;
  int32_t left = kTitleMargin;
  // The step adds the width of the tab just placed and moves on to the next index in one
  // expression.
  for (size_t index = 0; index < pages.size(); left += widths[index++]) {
    tabs.push_back({pages[index], {0, left, kHeight, left + widths[index]}});
  }
  return tabs;
}

void TPaletteTitle::Draw(GraphicsPort& port, const LongRect& area) {
  FillRectSolid(port, area, ToRGB16Color(look::kPanel));
  FillRectSolid(port, {kHeight - 1, 0, kHeight, Size().h}, ToRGB16Color(look::kLine));
  for (const Tab& tab : ComputeTabs()) DrawTab(port, tab);
  for (const Button& button : Buttons()) {
    using enum ToolButtonState;
    // Pressed is asked before hovered, as a button that is held down is usually under the pointer
    // too.
    DrawToolButton(port, button.icon, button.box,
                   pressed_ == button.action   ? kPressed
                   : hovered_ == button.action ? kHovered
                                               : kPlain);
  }
}

void TPaletteTitle::DrawTab(GraphicsPort& port, const Tab& tab) const {
  const bool inFront = tab.page == palette_.GetActivePanel();
  const LongRect inside = tab.box.InsetByPoint({0, kTabPadding});
  DrawLabel(port, tab.page->GetPanelTitle(), {0, inside.left, kBareHeight, inside.right},
            inFront ? LabelStyle{.face = kFaceBold} : LabelStyle{.color = look::kSoft});
  // A single page needs no mark to tell it from others.
  if (inFront && palette_.Pages().size() > 1) {
    FillRectSolid(port, {kHeight - kTabMarkHeight, inside.left, kHeight, inside.right},
                  ToRGB16Color(look::kAccent));
  }
}

void TPaletteTitle::DescribeParts(std::vector<platform::NamedPart>& parts) const {
  for (const Tab& tab : ComputeTabs()) {
    parts.push_back({.name = tab.page->GetPanelTitle(),
                     .role = platform::NamedPart::Role::kTab,
                     .bounds = tab.box,
                     .checked = tab.page == palette_.GetActivePanel()});
  }
  for (const Button& button : Buttons()) parts.push_back({.name = NameOf(button), .bounds = button.box});
}

void TPaletteTitle::DoMouseOver(LongPoint point, HoverPhase phase) {
  // When the pointer leaves, its last point may still lie in a button, so the phase decides and
  // not the point.
  const std::optional<Button> button = phase == HoverPhase::kLeave ? std::nullopt : ButtonAt(point);
  const std::optional<Action> action = button ? std::optional(button->action) : std::nullopt;
  palette_.PlatformWindow().SetContentTip(button ? NameOf(*button) : "");
  if (std::exchange(hovered_, action) != action) InvalidateAll();
}

void TPaletteTitle::DoMouseCommand(LongPoint point, const platform::MouseEvent& event) {
  if (event.button != platform::MouseButton::kLeft) return;
  if (const auto button = ButtonAt(point)) return PressButton(*button);

  const std::vector<Tab> tabs = ComputeTabs();
  const auto tab = std::ranges::find_if(tabs, [&](const Tab& t) { return t.box.ContainsPoint(point); });
  const bool isOnBackTab = tab != tabs.end() && tab->page != palette_.GetActivePanel();
  // A double click on a tab behind is left to PressTab, so that quick clicks bring that page
  // forward instead of folding the palette.
  if (event.clicks == 2 && !isOnBackTab) return palette_.ToggleTitleOnly();
  tab == tabs.end() ? DragPalette(palette_, event) : PressTab(*tab->page, event);
}

void TPaletteTitle::PressTab(TPalettePanel& page, const platform::MouseEvent& press) {
  const bool mayTear = !EventLoop().Modal().InModalState();
  // With a single page there is nothing to select, so the press goes straight to a drag. In a
  // modal state pages stay where they are, and the palette moves as a whole.
  if (palette_.Pages().size() == 1) return mayTear ? DragPage(page, press) : DragPalette(palette_, press);

  const bool inFront = &page == palette_.GetActivePanel();
  // In a modal state the wait is skipped and the page is selected at once on the press.
  if (mayTear && TabPressBecomesDrag(press, inFront ? kFrontTabDelay : kBackTabDelay)) {
    return DragPage(page, press);
  }
  palette_.SelectPanel(page);
  // Choosing a page behind in a folded palette opens it; a click on the front tab leaves it
  // folded.
  if (!inFront && palette_.GetZoomState() == PaletteZoom::kTitleOnly) palette_.Zoom(PaletteZoom::kUser);
}

void TPaletteTitle::PressButton(const Button& button) {
  // The menu opens on the press, whereas the other buttons act on release.
  if (button.action == Action::kMenu) return PopUpPanelMenu(button.box + LocalToScreenPoint({}));

  platform::MouseEvent event;
  do {
    event = platform::NextDragEvent();
    const auto under = ButtonAt(ScreenToLocalPoint(event.screenPoint));
    // Empty while the pointer is off the button that was pressed, even if it is over another one.
    // Sliding back on presses it again.
    const auto action = under && under->action == button.action ? std::optional(button.action) : std::nullopt;
    if (std::exchange(pressed_, action) != action) InvalidateAll();
    // The loop holds control until the release, so the change has to be drawn from within it.
    UpdateNow();
  } while (event.action != platform::MouseEvent::Action::kUp);

  InvalidateAll();
  // Clears the state before the palette acts and tells in the same step whether the release was on
  // the button; if it was not, nothing happens.
  if (!std::exchange(pressed_, std::nullopt)) return;
  button.action == Action::kClose ? palette_.Close() : palette_.Zoom(palette_.NextZoomState(event.modifiers));
}

void TPaletteTitle::PopUpPanelMenu(const LongRect& anchor) {
  PopUpCommands(palette_.GetActivePanel()->Description().popoutMenu, anchor);
}
