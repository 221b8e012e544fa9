/*
 * Lays out and draws a row of tabs on top of the shared button bar. SetTabs stores the tabs and
 * asks for a new layout, which makes one button for each tab in the same order, so an index means
 * the same in both lists. The layout also decides whether discs are shown, and drawing relies on
 * that decision. A tab's state chooses its colours, its weight and whether it takes a click.
 */
#include "product/controls/page_tabs.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "framework/palettes/palette_drawing.h"
#include "graphics/drawing/drawing.h"
#include "graphics/drawing/smooth_shapes.h"
#include "product/controls/page_layout.h"
#include "product/controls/shades.h"

namespace look = platform::look;

namespace {

using TabState = PageTab::State;

constexpr int kTabTop = 4;
constexpr int kTabPadding = 10;
constexpr int kTabGap = 4;
constexpr int kDiscSide = 19;
constexpr int kDiscGap = 7;
constexpr int kArrowWidth = 12;
constexpr int kUnderline = 2;
constexpr double kMarkStroke = 1.6;

struct TabColors {
  look::Color title, disc, mark;
};

TabColors ColorsOf(TabState state, bool isTouched) {
  constexpr look::Color kQuietDisc = Shade(look::kFace, look::kLine, 45);
  switch (state) {
    case TabState::kPlain: return {isTouched ? look::kText : look::kSoft, kQuietDisc, look::kSoft};
    case TabState::kNext: return {look::kField, look::kField, look::kAccent};
    case TabState::kOff: return {look::kOff, Shade(look::kPanel, kQuietDisc, 60), look::kOff};
    default: return {look::kText, look::kText, look::kField};
  }
}

TextFace FaceOf(const PageTab& tab) {
  return tab.state == TabState::kPlain || tab.state == TabState::kOff ? kFacePlain : kFaceBold;
}

// Two strokes that meet at `corner`; their other ends are given from there.
void DrawAngle(GraphicsPort& port, ExactPoint corner, ExactPoint first, ExactPoint second,
               look::Color color) {
  for (const ExactPoint end : {first, second})
    DrawSmoothLine(port, corner, corner + end, kMarkStroke, ToRGB16Color(color));
}

void DrawDisc(GraphicsPort& port, const PageTab& tab, const LongRect& disc, const TabColors& colors) {
  FillRoundedRect(port, disc, kDiscSide / 2.0, ToRGB16Color(colors.disc));
  if (tab.isDone)
    return DrawAngle(port, {disc.top + 13.0, disc.left + 8.3}, {-3, -3}, {-6.2, 5.5}, colors.mark);
  const std::string number = std::to_string(tab.step);
  // The added 1 rounds an odd remainder up: a number 8 wide in the disc of 19 starts at 6, not 5.
  const int indent = (kDiscSide + 1 - MeasureLabel(number, kFaceBold)) / 2;
  DrawLabel(port, number, disc.PlusSides({0, indent, 0, 0}), {kFaceBold, colors.mark});
}

}  // namespace

void TQLPaletteTitle::SetTabs(std::vector<PageTab> tabs) {
  if (tabs == tabs_) return;
  tabs_ = std::move(tabs);
  Rearrange();
}

// The same in every state, so that a tab stays under the pointer that has clicked it.
int TQLPaletteTitle::WidthOf(const PageTab& tab) const {
  // A step keeps room for the arrow in every state, though the arrow is drawn just for the next
  // one, and the title is measured in bold even where it is drawn plain.
  const bool isStep = tab.step != 0 || tab.isDone;
  return 2 * kTabPadding + (HasDisc(tab) ? kDiscSide + kDiscGap : 0) + MeasureLabel(tab.title, kFaceBold) +
         (isStep ? kArrowWidth : 0);
}

std::vector<TQLButtonBar::Button> TQLPaletteTitle::LayOutButtons() {
  // Starts at 16 - 10 = 6, so that the content of the first tab, not its edge, meets the page
  // margin.
  int left = kPageMargin - kTabPadding;
  // Not below zero: with no tabs the sum of widths is 0 and must fit, or the shrinking loop would
  // look for the widest of none.
  const int room = std::max(Size().h - 2 * left - kTabGap * int(tabs_.size()), 0);
  std::vector<int> widths;
  const auto fits = [&] { return std::accumulate(widths.begin(), widths.end(), 0) <= room; };
  for (const bool hasDiscs : {true, false}) {
    // Set before measuring, since WidthOf asks HasDisc. If the second round does not fit either,
    // the widest tabs lose a pixel at a time.
    hasDiscs_ = hasDiscs;
    widths.clear();
    for (const PageTab& tab : tabs_) widths.push_back(WidthOf(tab));
    if (fits()) break;
  }
  while (!fits()) --*std::ranges::max_element(widths);

  using enum platform::NamedPart::Role;
  std::vector<Button> buttons;
  for (const PageTab& tab : tabs_) {
    const LongRect box = LongRect::At({kTabTop, left}, {look::kButtonHeight - 1, widths[buttons.size()]});
    // The current tab is not enabled, so clicking it again does nothing; a heading is named as
    // plain text.
    buttons.push_back({{.name = tab.title,
                        .role = tab.state == TabState::kHeading ? kText : kTab,
                        .bounds = box,
                        .enabled = tab.state == TabState::kPlain || tab.state == TabState::kNext,
                        .checked = tab.state == TabState::kCurrent},
                       tab.help});
    left = box.right + kTabGap;
  }
  return buttons;
}

void TQLPaletteTitle::Draw(GraphicsPort& port, const LongRect& area) {
  // Comes first, as it fills the ground and would paint over the line.
  TQLButtonBar::Draw(port, area);
  FillRectSolid(port, {kHeight - 1, 0, kHeight, Size().h}, ToRGB16Color(look::kLine));
}

void TQLPaletteTitle::DrawButton(GraphicsPort& port, int index, Touch touch) const {
  const PageTab& tab = tabs_[index];
  const LongRect& box = Buttons()[index].part.bounds;
  const TabColors colors = ColorsOf(tab.state, touch != Touch::kNone);
  LongRect content = box.InsetByPoint({0, kTabPadding});

  if (tab.state == TabState::kNext) {
    // In the order of Touch: none, hovered, pressed.
    constexpr look::Color kGrounds[] = {look::kAccent, kHoveredAccent, kPressedAccent};
    FillRoundedRect(port, box, look::kButtonCorner, ToRGB16Color(kGrounds[int(touch)]));
    DrawAngle(port, {box.top + box.Height() / 2.0, double(content.right)}, {-3.5, -3.5}, {3.5, -3.5},
              colors.title);
    content.right -= kArrowWidth;
  } else if (touch != Touch::kNone) {
    FillRoundedRect(port, box, look::kButtonCorner,
                    ToRGB16Color(touch == Touch::kPressed ? kPressedGround : kHoveredGround));
  }

  const int left = content.left;
  if (HasDisc(tab)) {
    DrawDisc(port, tab,
             LongRect::At({box.top + (box.Height() - kDiscSide) / 2, left}, {kDiscSide, kDiscSide}), colors);
    content.left += kDiscSide + kDiscGap;
  }
  DrawLabel(port, tab.title, content, {FaceOf(tab), colors.title});
  if (tab.state != TabState::kCurrent) return;
  const int right = std::min(content.left + MeasureLabel(tab.title, kFaceBold), content.right);
  // Rows 33 and 34 of 36, just above the line along the bottom. It starts under the disc if there
  // is one.
  FillRectSolid(port, {kHeight - 1 - kUnderline, left, kHeight - 1, right}, ToRGB16Color(look::kAccent));
}
