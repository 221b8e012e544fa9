// What the mouse does in a TRowListView.

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "core/scope_guard.h"
#include "framework/palettes/cell_icon_view.h"
#include "framework/palettes/palette_drawing.h"
#include "framework/palettes/row_list_view.h"
#include "framework/views/scroller.h"
#include "framework/windows/window.h"
#include "framework/windows/window_list.h"
#include "platform/cursor.h"
#include "platform/desktop.h"

namespace {

using DropKind = RowDropTarget::Kind;

constexpr int32_t kRowSlack = 3;  // a press that moves no further is a click
// The height of the strips at the upper and lower edge of the visible part in which a drag
// scrolls.
constexpr int32_t kScrollZone = 12;

bool IsRelease(const platform::MouseEvent& event) {
  return event.action == platform::MouseEvent::Action::kUp;
}

}  // namespace

void TRowListView::DoMouseCommand(LongPoint point, const platform::MouseEvent& event) {
  if (event.button != platform::MouseButton::kLeft) return;
  const int row = point.v / RowHeight();
  if (row < RowCount()) {
    PressRow(row, point, event);
  } else {
    // A press below the rows breaks the sequence, so that a click on either side of it does not
    // add up to a double click.
    lastClickedRow_.reset();
  }
  Refresh();
}

void TRowListView::PressRow(int row, LongPoint point, const platform::MouseEvent& event) {
  for (int column = 0; column < IndicatorColumns(); ++column) {
    if (point.h < IndicatorRect(row, column).right) return TrackIndicator(row, column, event);
  }
  RowPart part{row};
  // Runs from the last sub-item to the first, so the leftmost one that ends beyond the point wins.
  // With right edges at 60 and 100, a press at 50 sets 1 and then 0, and one at 80 stays at 1.
  // Beyond 100 none is set.
  for (int subItem = SubItemCount(DescribeRow(row)) - 1; subItem >= 0; --subItem) {
    if (point.h < SubItemRect(row, subItem).right) part.subItem = subItem;
  }
  // The row is noted on each press, whatever the click count. A double click counts just if the
  // press before it was on the same row.
  if (std::exchange(lastClickedRow_, row) == row && event.clicks == 2) return DoubleClickRow(part);
  TrackRow(part, event);
}

void TRowListView::TrackIndicator(int row, int column, const platform::MouseEvent& press) {
  // A failure is held back until the track has been ended, and then thrown on. EndIndicatorTrack
  // therefore also runs when the click is refused.
  const std::optional<Failure> failure = Protect([&] {
    if (!ClickIndicator(row, column, press)) return;
    Refresh();
    int reached = row;
    // The row count is checked in each round, as applying a range may change the rows, and the
    // clamp below needs at least one.
    for (platform::MouseEvent event = press; !IsRelease(event) && RowCount() > 0;) {
      UpdateNow();
      event = platform::NextDragEvent();
      const LongPoint point = ScreenToLocalPoint(event.screenPoint);
      const int under = std::clamp(point.v / RowHeight(), 0, RowCount() - 1);
      const LongRect cell = IndicatorRect(under, column);
      // The row reached is updated just while the pointer is in the column. Leaving it sideways
      // and coming back on the same row therefore applies nothing again.
      if (point.h < cell.left || point.h >= cell.right || std::exchange(reached, under) == under) continue;
      // Covers the whole range from the pressed row, so rows that a fast pointer jumped over are
      // included.
      ApplyIndicatorRange(row, under, column);
      RevealRow(under);
      Refresh();
    }
  });
  EndIndicatorTrack();
  if (failure) throw *failure;
}

// Asks for each possible target, be it another row, a cell of the strip or a document window,
// whether it would take the part. If none would, TrackRow does not begin a drag.
bool TRowListView::CanBeDragged(RowPart part) const {
  for (int row = 0; row < RowCount(); ++row) {
    if (row != part.row && CanDrop(part, {DropKind::kRow, row})) return true;
  }
  for (int cell = 0; cell < std::ssize(Cells()); ++cell) {
    if (CanDrop(part, {DropKind::kCell, cell})) return true;
  }
  return std::ranges::any_of(DocumentWindows(), [&](TWindow* window) {
    return CanDrop(part, {.kind = DropKind::kDocument, .document = window});
  });
}

void TRowListView::TrackRow(RowPart part, const platform::MouseEvent& press) {
  const bool canBeDragged = CanBeDragged(part);
  for (;;) {
    const platform::MouseEvent event = platform::NextDragEvent();
    const bool isOnRow = RowRect(part.row).ContainsPoint(ScreenToLocalPoint(event.screenPoint));
    // A vertical move of 3 is still a click and one of 4 is not. Sideways moves count once they
    // leave the row.
    const bool hasMoved = std::abs(event.screenPoint.v - press.screenPoint.v) > kRowSlack || !isOnRow;
    // Even a release that comes after such a move goes to DragRow, which handles the event it is
    // given before it fetches another.
    if (canBeDragged && hasMoved) return DragRow(part, press, event);
    if (!IsRelease(event)) continue;
    if (isOnRow && DescribeRow(part.row).selectable) ClickRow(part, press);
    return;
  }
}

void TRowListView::DragRow(RowPart part, const platform::MouseEvent& press, platform::MouseEvent event) {
  // Kept in screen coordinates from before any scrolling, so the outline follows the pointer and
  // not the rows that move beneath it.
  const LongRect grabbed = RowRect(part.row) + LocalToScreenPoint({});
  std::optional<RowDropTarget> target;
  {
    // Takes away the overlay and the drag marks on each way out of the block, so they are gone
    // before the drop changes the rows. Escape returns from within and drops nothing.
    const ScopeExit end([this] {
      platform::HideOverlay();
      ShowDrag(std::nullopt);
    });
    platform::SetCursor(platform::StandardCursor::kClosedHand);
    for (;; event = platform::NextDragEvent()) {
      if (platform::TakeKeyPress(platform::Key::kEscape)) return;
      // Scrolls before the hit test, so that the target is worked out for the rows as they now
      // lie.
      ScrollToward(event.screenPoint);
      target = HitTest(event.screenPoint, part.row);
      const bool isAllowed =
          target && *target != RowDropTarget{DropKind::kRow, part.row} && CanDrop(part, *target);
      ShowDrag(Drag{part, isAllowed ? target : std::nullopt});

      Region outlines = OutlineBand(grabbed + (event.screenPoint - press.screenPoint), 1);
      if (const TWindow* window = isAllowed ? target->document : nullptr) {
        outlines |= OutlineBand(window->GetExtent() + window->LocalToScreenPoint({}));
      }
      platform::ShowOverlay(outlines);
      UpdateNow();
      if (IsRelease(event)) break;
    }
  }

  // Back on its own row, the drag counts as a click after all.
  if (target == RowDropTarget{DropKind::kRow, part.row}) {
    if (DescribeRow(part.row).selectable) ClickRow(part, press);
  } else if (target && CanDrop(part, *target)) {
    DropRow(part, *target, event);
  }
}

// The dragged row passes another when the pointer passes the middle of that.
std::optional<RowDropTarget> TRowListView::HitTest(LongPoint screenPoint, int dragRow) const {
  if (const auto cell = strip_ ? strip_->CellAt(strip_->ScreenToLocalPoint(screenPoint)) : std::nullopt) {
    return RowDropTarget{DropKind::kCell, *cell};
  }
  if (TWindow* window = WindowAt(screenPoint);
      window && window->PlatformWindow().Kind() == platform::WindowKind::kDocument) {
    return RowDropTarget{.kind = DropKind::kDocument, .document = window};
  }
  const LongRect visible = GetVisibleRect();
  const LongPoint point = ScreenToLocalPoint(screenPoint);
  // The visible part is extended by one row above and below, so that the pointer may go past the
  // ends a little while the list scrolls.
  if (!visible.InsetByPoint({-RowHeight(), 0}).ContainsPoint(point)) return std::nullopt;
  // With rows 40 high, row 1 has its middle at 60: a point at 59 gives gap 1, and one at 60 gives
  // gap 2. For row 0 being dragged, these become rows 0 and 1, as taking it out moves the later
  // ones up. Row 3 keeps gap 2 as its new row.
  const int gap = std::min((visible.Pin(point).v + RowHeight() / 2) / RowHeight(), RowCount());
  return RowDropTarget{DropKind::kRow, gap > dragRow ? gap - 1 : gap};
}

// The further out the pointer is, the faster; but not while it aims at a cell of the strip.
void TRowListView::ScrollToward(LongPoint screenPoint) {
  TScroller* scroller = GetScroller();
  const LongRect calm = GetVisibleRect().InsetByPoint({kScrollZone, 0});
  const LongPoint point = ScreenToLocalPoint(screenPoint);
  if (!scroller || point.h < calm.left || point.h >= calm.right) return;
  if (strip_ && strip_->CellAt(strip_->ScreenToLocalPoint(screenPoint))) return;
  // Within the calm part the distance is 0 and nothing scrolls. At 10 above it the list goes up by
  // 5, and a round scrolls no more than one row height.
  scroller->ScrollBy({std::clamp((point.v - calm.Pin(point).v) / 2, -RowHeight(), RowHeight()), 0});
}

void TRowListView::ShowDrag(std::optional<Drag> drag) {
  // A drag with an unchanged target needs no redraw. Without a drag the test fails, so the end of
  // one is shown in every case.
  if (drag && drag_ && drag->target == drag_->target) return;
  drag_ = drag;
  InvalidateAll();
  if (strip_) strip_->InvalidateAll();
}

void TRowListView::SetCursor(LongPoint point) {
  // Looks up a single point as a rectangle of one by one; where no row lies under it, the range is
  // empty and the arrow is shown.
  const auto [row, end] = RowsIn(LongRect::At(point, {1, 1}));
  const bool isClickable = row < end && DescribeRow(row).selectable;
  platform::SetCursor(isClickable ? platform::StandardCursor::kPointingHand
                                  : platform::StandardCursor::kArrow);
}
