/*
 * Works out where a page's icon, text and buttons go in a strip of fixed height and given width.
 * Three button sizes are tried in turn, and the first that leaves room for both buttons and text
 * is taken. The buttons are measured first, because the text gets what they leave over. If no size
 * fits, a last layout drops text and page icon and narrows the columns. Measuring and placing
 * share the same indents, so a change to one must reach the other.
 */
#include "product/controls/page_layout.h"

#include <algorithm>
#include <numeric>
#include <optional>

#include "framework/palettes/palette_drawing.h"
#include "platform/font.h"

namespace look = platform::look;

namespace {

constexpr size_t kMostLines = 3;
// Most texts get the usual width, so that the buttons stay where they are from page to page.
constexpr int kUsualTextWidth = 300;
constexpr int kNarrowestText = 150;
constexpr int kWidestText = 620;
constexpr int kTextWidthStep = 40;
constexpr int kRingSide = 14;
constexpr int kRingGap = 12;

struct ButtonSize {
  int rows;
  int height;
  int icon;
  int padding;
  int gap;
};

// In falling order of width, as the first that fits wins. An icon side of 0 takes the icons away.
constexpr ButtonSize kButtonSizes[] = {{1, 40, look::kIconSize, look::kButtonPadding, look::kGap},
                                       {2, look::kButtonHeight, 22, 12, 5},
                                       {2, look::kButtonHeight, 0, 8, 4}};

// Of one that may stand out, as wide as it then gets, so that nothing moves.
int TitleWidthOf(const PageButton& button) {
  return MeasureLabel(button.title, button.isDefault ? kFaceBold : kFacePlain);
}

int IconSideOf(const PageButton& button, const ButtonSize& size) {
  return button.icon != 0 ? size.icon : 0;
}

int RoomForRing(const PageButton& button) {
  return button.isChoice ? kRingSide + kRingGap : 0;
}

// An icon brings a margin of its own.
int TitleIndentOf(const PageButton& button, const ButtonSize& size) {
  return size.padding + RoomForRing(button) + IconSideOf(button, size);
}

// The buttons fill the upper row first, and those above each other are equally wide.
std::vector<int> ColumnWidths(const Page& page, const ButtonSize& size) {
  // Rounded up: five buttons in two rows make three columns, three above and two below, and the
  // fourth button, index 3, falls back into column 0. Without buttons there are no columns, and
  // the loop that divides by their number does not run.
  std::vector<int> widths((page.buttons.size() + size.rows - 1) / size.rows);
  for (size_t index = 0; const PageButton& button : page.buttons) {
    int& width = widths[index++ % widths.size()];
    width = std::max(width, TitleIndentOf(button, size) + TitleWidthOf(button) + size.padding);
  }
  return widths;
}

int TotalWidth(const std::vector<int>& widths, int gap) {
  return std::accumulate(widths.begin(), widths.end(), 0) + gap * std::max(int(widths.size()) - 1, 0);
}

std::vector<PageArrangement::Button> PlaceButtons(const Page& page, const ButtonSize& size,
                                                  const std::vector<int>& widths, int left) {
  // Centres the block of rows: one row of 40 in a height of 72 starts at 16.
  const int top = (kPageHeight - size.rows * size.height - (size.rows - 1) * size.gap) / 2;
  std::vector<PageArrangement::Button> placed;
  LongPoint corner = {top, left};
  for (size_t column = 0; const PageButton& button : page.buttons) {
    const LongRect box = LongRect::At(corner, {size.height, widths[column]});
    const int ringSide = button.isChoice ? kRingSide : 0;
    const int iconSide = IconSideOf(button, size);
    const auto square = [&](int indent, int side) {
      return LongRect::At(corner + LongPoint{(size.height - side) / 2, indent}, {side, side});
    };
    // With padding 12 and an icon of 22, and no ring, the icon runs from 6 to 28 and the title
    // starts at 34.
    placed.push_back({box, square(size.padding, ringSide),
                      square(size.padding / 2 + RoomForRing(button), iconSide),
                      box.PlusSides({0, TitleIndentOf(button, size), 0, -size.padding / 2})});
    corner.h = box.right + size.gap;
    if (++column < widths.size()) continue;
    column = 0;
    corner = {box.bottom + size.gap, left};
  }
  return placed;
}

std::vector<PageArrangement::Line> WrapAdvice(const std::string& advice, int width) {
  std::vector<PageArrangement::Line> lines;
  for (std::string& line : platform::Font().Wrap(advice, width)) lines.push_back({std::move(line)});
  return lines;
}

std::vector<PageArrangement::Line> WrapPageText(const Page& page, int width) {
  std::vector<PageArrangement::Line> lines;
  const auto add = [&](const std::string& text, bool isPromise) {
    if (text.empty()) return;
    const auto weight = isPromise ? platform::FontWeight::kSemibold : platform::FontWeight::kRegular;
    for (std::string& line : platform::Font({.weight = weight}).Wrap(text, width))
      lines.push_back({std::move(line), isPromise});
  };
  add(page.promise, true);
  add(page.text, false);
  return lines;
}

int WantedTextWidth(const Page& page) {
  if (page.promise.empty() && page.text.empty()) return 0;
  // Grows from 300 in steps of 40, at most eight of them to 620, until the text needs no more than
  // two lines.
  int width = kUsualTextWidth;
  while (width < kWidestText && WrapPageText(page, width).size() > 2) width += kTextWidthStep;
  return width;
}

std::optional<PageArrangement> TryLayout(const Page& page, const ButtonSize& size, int width) {
  PageArrangement layout;
  int left = kPageMargin;
  if (page.icon != 0) {
    layout.icon =
        LongRect::At({(kPageHeight - look::kIconSize) / 2, left}, {look::kIconSize, look::kIconSize});
    left = layout.icon.right + look::kGap + look::kGap / 2;
  }
  const std::vector<int> widths = ColumnWidths(page, size);
  // Negative when the buttons alone are too wide, which rules this size out before any text is
  // wrapped.
  const int room = width - kPageMargin - left - TotalWidth(widths, size.gap);
  if (room < 0) return std::nullopt;

  if (const int wanted = WantedTextWidth(page)) {
    const int textWidth = std::min(wanted, room - look::kGroupGap);
    // Too little room, even less than none, ends here, and the next size is tried.
    if (textWidth < kNarrowestText) return std::nullopt;
    // The page's own text settles the width and whether this size will do, even when advice is
    // shown in its place; that keeps the buttons still.
    layout.lines = WrapPageText(page, textWidth);
    if (layout.lines.size() > kMostLines) return std::nullopt;
    if (!page.advice.empty()) layout.lines = WrapAdvice(page.advice, textWidth);
    int top = (kPageHeight - int(layout.lines.size()) * look::kLineHeight) / 2;
    for (PageArrangement::Line& line : layout.lines) {
      line.box = LongRect::At({top, left}, {look::kLineHeight, textWidth});
      top = line.box.bottom;
    }
    left += textWidth + look::kGroupGap;
  }
  layout.buttons = PlaceButtons(page, size, widths, left);
  return layout;
}

PageArrangement SqueezedLayout(const Page& page, int width) {
  const ButtonSize& size = std::end(kButtonSizes)[-1];
  std::vector<int> widths = ColumnWidths(page, size);
  const int room = width - 2 * look::kGap;
  // Takes single pixels from the widest column: widths of 100 and 80 that are 20 too wide end as
  // 80 and 80, so short titles suffer last.
  while (!widths.empty() && TotalWidth(widths, size.gap) > std::max(room, 0))
    --*std::ranges::max_element(widths);
  PageArrangement layout;
  layout.buttons = PlaceButtons(page, size, widths, look::kGap);
  layout.isWhole = false;
  return layout;
}

}  // namespace

PageArrangement LayOutPage(const Page& page, int width) {
  for (const ButtonSize& size : kButtonSizes) {
    if (auto layout = TryLayout(page, size, width)) return std::move(*layout);
  }
  return SqueezedLayout(page, width);
}
