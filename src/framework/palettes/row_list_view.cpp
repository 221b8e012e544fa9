// How TRowListView lays out and draws its rows.

#include "framework/palettes/row_list_view.h"

#include <algorithm>

#include "framework/palettes/cell_icon_view.h"
#include "framework/palettes/palette_drawing.h"
#include "framework/views/scroller.h"
#include "graphics/drawing/drawing.h"
#include "graphics/drawing/smooth_shapes.h"
#include "graphics/ports/port.h"

namespace look = platform::look;

namespace {

constexpr int32_t kRowMargin = 4;
constexpr int32_t kIndicatorWidth = 26;
constexpr int32_t kSubItemGap = 6;
constexpr int32_t kSubItemFrame = 2;
constexpr int32_t kDashLength = 4;
constexpr look::Color kRowLine = 0xe4e4e0;
constexpr look::Color kSecondTint = 0xe9eef5;

// The line lies in the last pixel row inside the row's own rectangle, so separators add nothing to
// the row height that all the layout counts on. Dashes alternate with gaps of the same length: 4
// drawn, 4 left out.
void DrawRowSeparator(GraphicsPort& port, const LongRect& row, RowSeparator kind) {
  const int32_t top = row.bottom - 1;
  if (kind == RowSeparator::kPlain)
    FillRectSolid(port, {top, 0, row.bottom, row.right}, ToRGB16Color(kRowLine));
  if (kind != RowSeparator::kDashed) return;
  for (int32_t left = 0; left < row.right; left += 2 * kDashLength) {
    FillRectSolid(port, {top, left, row.bottom, left + kDashLength}, ToRGB16Color(look::kSoft));
  }
}

// Includes the gap before the mark, and is 0 without one, so that the name can then use the whole
// width.
int32_t MarkWidth(const ListRow& content) {
  return content.mark.empty() ? 0 : MeasureLabel(content.mark) + look::kGap;
}

}  // namespace

void TRowListView::DoPostCreate() {
  TView::DoPostCreate();
  if (TScroller* scroller = GetScroller()) scroller->SetScrollUnits({look::kRowHeight, look::kRowHeight});
}

// To be called whenever the subclass's answers change. The row height may have changed with the
// thumbnail size, so the scroll units are set anew before the frame is adjusted. The strip is held
// weakly and may be absent, hence the test.
void TRowListView::Refresh() {
  if (TScroller* scroller = GetScroller()) scroller->SetScrollUnits({RowHeight(), RowHeight()});
  AdjustFrame();
  InvalidateAll();
  if (strip_) strip_->InvalidateAll();
}

LongRect TRowListView::ComputeFrameFromDeterminers(LongRect frame) const {
  // Only a list that sits directly in its scroller determines its own size; elsewhere the usual
  // rules of TView apply.
  if (!GetScroller() || GetScroller() != SuperView()) return TView::ComputeFrameFromDeterminers(frame);
  const LongPoint room = SuperView()->Size();
  // At least as high as the scroller, so that the list also covers the space under its last row.
  // With rows of 20 in a room of 160, three rows give 160 and ten give 200.
  return LongRect::OfSize({std::max(RowCount() * RowHeight(), room.v), room.h});
}

void TRowListView::RevealRow(int row) {
  RevealRect(RowRect(row), RowRect(row).Size());
}

// All rows share one height, which lets RowRect multiply and RowsIn divide instead of adding up
// rows. It must stay above zero because RowsIn divides by it.
int32_t TRowListView::RowHeight() const {
  const int32_t thumbnail = GetSubItemSize().v;
  return thumbnail > 0 ? std::max(thumbnail + look::kGap, look::kThumbnailRowHeight) : look::kFieldHeight;
}

LongRect TRowListView::RowRect(int row) const {
  return LongRect::At({row * RowHeight(), 0}, {RowHeight(), Size().h});
}

LongRect TRowListView::IndicatorRect(int row, int column) const {
  return LongRect::At({row * RowHeight(), kRowMargin + column * kIndicatorWidth},
                      {RowHeight(), kIndicatorWidth});
}

LongRect TRowListView::SubItemRect(int row, int subItem) const {
  const LongPoint size = GetSubItemSize();
  // Thumbnails begin where one more indicator column would, plus a margin: with one column at 4 +
  // 26 + 4 = 34. The column count is the same for all rows, so the thumbnails line up even if a
  // row has fewer indicators.
  const int32_t first = IndicatorRect(row, IndicatorColumns()).left + kRowMargin;
  return LongRect::At(
      {row * RowHeight() + (RowHeight() - size.v) / 2, first + subItem * (size.h + kSubItemGap)}, size);
}

int TRowListView::SubItemCount(const ListRow& content) const {
  return GetSubItemSize().v > 0 ? static_cast<int>(content.subItems.size()) : 0;
}

int32_t TRowListView::TextLeft(const ListRow& content) const {
  // The name starts where the thumbnail after the last one would. Two thumbnails 30 wide after one
  // indicator column give 34 + 2 * 36 + 2 = 108; none gives 36. Row 0 serves for any row, since
  // the left side doesn't depend on it.
  return SubItemRect(0, SubItemCount(content)).left + kSubItemFrame;
}

LongPoint TRowListView::GetPreferredSize() const {
  int32_t width = 0;
  // Unlike drawing, this describes and measures every row, so it costs more the longer the list
  // is. The sum mirrors the spacing in DrawRow, including the gap between name and mark; change
  // both together.
  for (int row = 0; row < RowCount(); ++row) {
    const ListRow content = DescribeRow(row);
    width =
        std::max(width, TextLeft(content) + MeasureLabel(content.text, content.face) + MarkWidth(content));
  }
  return {RowCount() * RowHeight(), width + look::kGap};
}

std::pair<int, int> TRowListView::RowsIn(const LongRect& area) const {
  // The end is rounded up to take in a row that is only partly covered: with rows of 20, an area
  // from 30 to 50 gives 1 and 3, so rows 1 and 2. For an area below the last row the first is not
  // less than the end, and loops over the pair do nothing.
  return {std::max(area.top / RowHeight(), 0),
          std::min((area.bottom + RowHeight() - 1) / RowHeight(), RowCount())};
}

void TRowListView::Draw(GraphicsPort& port, const LongRect& area) {
  FillRectSolid(port, area, ToRGB16Color(look::kFace));
  for (auto [row, end] = RowsIn(area); row < end; ++row) DrawRow(port, row);
  // Comes last because the mark straddles the border of two rows, and either would paint over it.
  DrawInsertionMark(port);
}

void TRowListView::DrawRow(GraphicsPort& port, int row) {
  const ListRow content = DescribeRow(row);
  const LongRect box = RowRect(row);
  if (content.selection != RowSelection::kNone) {
    FillRectSolid(port, box,
                  ToRGB16Color(content.selection == RowSelection::kTarget ? look::kTint : kSecondTint));
  }
  DrawRowSeparator(port, box, content.separator);
  for (int column = 0; const RowIndicator& indicator : content.indicators) {
    const look::Color color = indicator.dimmed || !indicator.on ? look::kOff : look::kSoft;
    DrawSmallIcon(port, indicator.icon, IndicatorRect(row, column++), color);
  }
  DrawSubItems(port, row, content);

  const bool isDragged = drag_ && drag_->part.row == row;
  const int32_t markLeft = box.right - MarkWidth(content);
  DrawLabel(port, content.text, {box.top, TextLeft(content), box.bottom, markLeft - look::kGap},
            {.face = content.face, .color = isDragged ? look::kOff : look::kText});
  DrawLabel(port, content.mark, {box.top, markLeft, box.bottom, box.right}, {.color = look::kSoft});
}

void TRowListView::DrawSubItems(GraphicsPort& port, int row, const ListRow& content) {
  for (int subItem = 0; subItem < SubItemCount(content); ++subItem) {
    const LongRect box = SubItemRect(row, subItem);
    const bool selected = content.subItems[static_cast<size_t>(subItem)].selected;
    // A selected thumbnail has a rim of 2, others 1. The rim grows outward, so the picture keeps
    // its size; the field colour then covers all but the rim.
    const int32_t rim = selected ? kSubItemFrame : 1;
    FillRoundedRect(port, box.InsetByPoint({-rim, -rim}), rim + 1,
                    ToRGB16Color(selected ? look::kAccent : look::kEdge));
    FillRectSolid(port, box, ToRGB16Color(look::kField));
    // Restores the clip at the end of each pass; otherwise the next thumbnail's rim would be cut
    // off by this one's box.
    const TPortStateSaver saver(port);
    port.State().clip = port.State().clip & Region(box);
    DrawSubItem(port, {row, subItem}, box);
  }
}

void TRowListView::DrawInsertionMark(GraphicsPort& port) const {
  if (!drag_ || !drag_->target || drag_->target->kind != RowDropTarget::Kind::kRow) return;
  const int row = drag_->target->index;
  // The index is the place the row will have after the move. Row 3 moved to 1 goes above the
  // present row 1; row 1 moved to 3 goes below the present row 3, because the rows between move
  // up.
  const int32_t edge = row < drag_->part.row ? RowRect(row).top : RowRect(row).bottom;
  // Keeps the 3 pixel mark inside the view at the first and last edge. The inner max keeps the
  // upper limit from falling below the lower one, which std::clamp doesn't allow.
  const int32_t top = std::clamp(edge - 1, 0, std::max(Size().v - 3, 0));
  FillRoundedRect(port, {top, kRowMargin, top + 3, Size().h - kRowMargin}, 1.5, ToRGB16Color(look::kAccent));
}

void TRowListView::DescribeParts(std::vector<platform::NamedPart>& parts) const {
  using Role = platform::NamedPart::Role;
  for (auto [row, end] = RowsIn(GetVisibleRect()); row < end; ++row) {
    const ListRow content = DescribeRow(row);
    LongRect nameBox = RowRect(row);
    // The name's box leaves out the indicators and thumbnails, which are listed as parts of their
    // own below.
    nameBox.left = TextLeft(content);
    parts.push_back({content.text, Role::kListItem, nameBox, content.selectable,
                     content.selection != RowSelection::kNone, content.mark});
    for (int column = 0; const RowIndicator& indicator : content.indicators) {
      parts.push_back(
          {indicator.name, Role::kCheckBox, IndicatorRect(row, column++), true, indicator.on, {}});
    }
    for (int subItem = 0; subItem < SubItemCount(content); ++subItem) {
      const RowSubItem& item = content.subItems[static_cast<size_t>(subItem)];
      parts.push_back({item.name, Role::kRadioButton, SubItemRect(row, subItem), true, item.selected, {}});
    }
  }
}
