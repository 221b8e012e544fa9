/*
 * Draws a row of icon buttons and follows the mouse over them, while the row list next to it
 * decides what they are and do. The cells are asked for anew each time, so nothing here can go
 * stale but the marks for hovering and pressing. A press runs its own loop until release and ends
 * as a click, as a drop on a row or another cell, or as nothing. While a row is dragged in the
 * list, the buttons show where it may be dropped.
 */
#include "framework/palettes/cell_icon_view.h"

#include <utility>

#include "framework/events/event_loop.h"
#include "framework/windows/window.h"
#include "graphics/drawing/drawing.h"
#include "platform/cursor.h"
#include "platform/desktop.h"

namespace {

// Height first, then width, as in all points here.
constexpr LongPoint kCellSize = {24, 30};

}  // namespace

void TCellIconView::DoPostCreate() {
  TView::DoPostCreate();
  list_ = &SuperView()->RequireSubView<TRowListView>("list"_code);
  // The list gets a way back to its strip, so the link goes in both directions.
  list_->strip_ = this;
  menusSetUp_ = EventLoop().Hooks().menusSetUp.Connect([this] { FollowMenus(); });
}

void TCellIconView::FollowMenus() {
  std::vector<bool> enabled;
  for (const IconCell& cell : Cells()) enabled.push_back(cell.enabled);
  // Compares the new states with those kept from the last time and redraws only on a difference; a
  // changed number of cells counts as one too.
  if (std::exchange(drawnEnabled_, enabled) != enabled) InvalidateAll();
}

void TCellIconView::SuperViewResized(LongPoint oldSize, LongPoint newSize) {
  const LongPoint growth = newSize - oldSize;
  // Top and bottom move by the same amount, which keeps the height and the place at the bottom;
  // only the right side takes up the growth in width.
  SetFrame(GetFrame().PlusSides({growth.v, 0, growth.v, growth.h}));
}

LongRect TCellIconView::CellRect(int cell) const {
  const auto count = static_cast<int32_t>(Cells().size());
  // Each cell is centred in an equal share of the width: with 3 cells in 180 pixels the middles
  // are 30, 90 and 150. The count is a divisor, so the cell must be one that exists.
  const int32_t middle = Size().h * (2 * cell + 1) / (2 * count);
  return LongRect::At({(Size().v - kCellSize.v + 1) / 2, middle - kCellSize.h / 2}, kCellSize);
}

std::optional<int> TCellIconView::CellAt(LongPoint point) const {
  for (int cell = 0; cell < std::ssize(Cells()); ++cell) {
    if (CellRect(cell).ContainsPoint(point)) return cell;
  }
  return std::nullopt;
}

ToolButtonState TCellIconView::StateOf(int index, const IconCell& cell) const {
  using enum ToolButtonState;
  // A drag from the list goes before all other states: a cell that cannot take the row is dimmed,
  // even if a click on it would work.
  if (const auto& drag = list_->drag_) {
    const RowDropTarget here{RowDropTarget::Kind::kCell, index};
    if (drag->target == here) return kChosen;
    return list_->CanDrop(drag->part, here) ? kPlain : kDimmed;
  }
  if (!cell.enabled) return kDimmed;
  if (pressed_ == index) return kPressed;
  return hovered_ == index ? kHovered : kPlain;
}

void TCellIconView::Draw(GraphicsPort& port, const LongRect& area) {
  FillRectSolid(port, area, ToRGB16Color(platform::look::kFace));
  FillRectSolid(port, {0, 0, 1, Size().h}, ToRGB16Color(platform::look::kLine));
  for (int index = 0; const IconCell& cell : Cells()) {
    DrawToolButton(port, cell.icon, CellRect(index), StateOf(index, cell));
    ++index;
  }
}

void TCellIconView::DescribeParts(std::vector<platform::NamedPart>& parts) const {
  for (int index = 0; const IconCell& cell : Cells()) {
    parts.push_back({.name = cell.name, .bounds = CellRect(index++), .enabled = cell.enabled});
  }
}

void TCellIconView::DoMouseOver(LongPoint point, HoverPhase phase) {
  // Leaving counts as being over no cell, which clears both the tip and the highlight.
  const std::optional<int> cell = phase == HoverPhase::kLeave ? std::nullopt : CellAt(point);
  GetWindow()->PlatformWindow().SetContentTip(cell ? Cells()[static_cast<size_t>(*cell)].name : "");
  if (std::exchange(hovered_, cell) != cell) InvalidateAll();
}

std::optional<RowDropTarget> TCellIconView::DropTargetAt(int cell, LongPoint screenPoint) const {
  std::optional<RowDropTarget> target;
  const LongPoint inList = list_->ScreenToLocalPoint(screenPoint);
  // The cell that is being dragged is no target for itself.
  if (const auto other = CellAt(ScreenToLocalPoint(screenPoint)); other && other != cell) {
    target = {RowDropTarget::Kind::kCell, *other};
  } else if (list_->GetVisibleRect().ContainsPoint(inList) &&
             inList.v / list_->RowHeight() < list_->RowCount()) {
    // With rows 20 high, 45 pixels down is row 2. The condition above keeps out the empty space
    // below the last row.
    target = {RowDropTarget::Kind::kRow, inList.v / list_->RowHeight()};
  }
  // The list has the last word on whether this cell may go there.
  return target && list_->CanDropCell(cell, *target) ? target : std::nullopt;
}

void TCellIconView::DoMouseCommand(LongPoint point, const platform::MouseEvent& press) {
  const std::optional<int> cell = CellAt(point);
  if (press.button != platform::MouseButton::kLeft || !cell || !Cells()[static_cast<size_t>(*cell)].enabled)
    return;

  platform::MouseEvent event;
  std::optional<RowDropTarget> target;
  do {
    event = platform::NextDragEvent();
    const auto under = CellAt(ScreenToLocalPoint(event.screenPoint)) == cell ? cell : std::nullopt;
    if (std::exchange(pressed_, under) != under) InvalidateAll();
    // The release passes through here as well, so the target is the one under the mouse at the
    // end.
    target = DropTargetAt(*cell, event.screenPoint);
    if (!target) {
      platform::HideOverlay();
    } else if (target->kind == RowDropTarget::Kind::kRow) {
      // The overlay lies on the screen, so the row's rectangle is moved by the screen position of
      // the list's origin.
      platform::ShowOverlay(OutlineBand(list_->RowRect(target->index) + list_->LocalToScreenPoint({})));
    } else {
      platform::ShowOverlay(OutlineBand(CellRect(target->index) + LocalToScreenPoint({})));
    }
    // The main event loop does not run during the drag, so the pressed look must be drawn from
    // here.
    UpdateNow();
  } while (event.action != platform::MouseEvent::Action::kUp);

  platform::HideOverlay();
  InvalidateAll();
  // Still marked as pressed means that the mouse was released over the cell where it went down;
  // the mark is cleared before the list acts.
  if (std::exchange(pressed_, std::nullopt)) list_->ClickCell(*cell, press);
  if (target) list_->DropCell(*cell, *target, event);
  list_->Refresh();
}

void TCellIconView::SetCursor(LongPoint point) {
  using enum platform::StandardCursor;
  const std::optional<int> cell = CellAt(point);
  if (!cell) return platform::SetCursor(kArrow);
  // Matches the press, which does nothing on a disabled cell.
  platform::SetCursor(Cells()[size_t(*cell)].enabled ? kPointingHand : kForbidden);
}
