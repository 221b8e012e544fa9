/*
 * Shows colours as a grid and keeps two indexes into them: the selected square, which may be none,
 * and the square under the keyboard ring. Mouse tracking, the ring and the setters change the
 * selection through SetSelectedIndex, which also carries the ring along and redraws. CellRect
 * alone decides where a square lies, so that drawing, hit testing, the ring and the described
 * parts agree. A selection made through the setters sends no event; a press or a drag selects
 * first and sends afterwards, so that a handler can read SelectedColor.
 */
#include "color/pickers/color_list_view.h"

#include <algorithm>
#include <string>
#include <utility>

#include "codes/color/pickers.h"
#include "foundation/resources/resources.h"
#include "foundation/text/names.h"
#include "framework/views/track_command.h"
#include "graphics/drawing/drawing.h"
#include "graphics/drawing/pictures.h"
#include "platform/look.h"

namespace {

constexpr int32_t kListColumns = 16;
constexpr LongPoint kListInset = {1, 1};

RGB16Color ShownColor(RGB8 color) {
  return ToRGB16Color(uint32_t(color[0] << 16 | color[1] << 8 | color[2]));
}

}  // namespace

TColorListView::TColorListView(ViewRecord& record)
    : TControlHost(record), ring_(MakeControl<platform::KeyboardButton>()) {
  ring_.onKey = [this](const platform::KeyEvent& key) { return MoveRing(key); };
  ring_.onClick = [this] { PressAtRing(); };
}

void TColorListView::SetColors(std::vector<RGB8> colors) {
  // The new colours must be in place first, since the ring is then clamped to their number.
  colors_ = std::move(colors);
  SetSelectedIndex(std::nullopt);
}

std::optional<RGB8> TColorListView::SelectedColor() const {
  return selected_ ? std::optional(colors_[*selected_]) : std::nullopt;
}

void TColorListView::SelectColor(RGB8 color) {
  // A search finds the first of equal colours, so without this a selected duplicate further on
  // would lose its selection.
  if (SelectedColor() == color) return;
  const auto found = std::ranges::find(colors_, color);
  SetSelectedIndex(found == colors_.end() ? std::nullopt : std::optional<size_t>(found - colors_.begin()));
}

void TColorListView::SelectOrAddColor(RGB8 color) {
  SelectColor(color);
  if (selected_) return;
  colors_.push_back(color);
  SetSelectedIndex(colors_.size() - 1);
}

void TColorListView::ReplaceSelected(RGB8 color) {
  colors_[selected_.value()] = color;
  InvalidateAll();
}

void TColorListView::DeleteSelected() {
  colors_.erase(colors_.begin() + std::ptrdiff_t(selected_.value()));
  SetSelectedIndex(std::nullopt);
}

void TColorListView::SetSelectedIndex(std::optional<size_t> index) {
  selected_ = index;
  // Without a selection the ring stays where it is, unless the list has become too short: at 39 of
  // 40 squares it goes to 38 when the last one is deleted. For an empty list the max keeps the
  // subtraction from wrapping round, and the ring goes to 0.
  ringIndex_ = index.value_or(std::min(ringIndex_, std::max<size_t>(colors_.size(), 1) - 1));
  if (GetWindow()) SyncPlatformControls();
  InvalidateAll();
}

void TColorListView::SyncPlatformControls() {
  Place(ring_, CellRect(ringIndex_).InsetByPoint({-1, -1}));
  ring_.SetName(NameOf(ringIndex_));
}

bool TColorListView::MoveRing(const platform::KeyEvent& key) {
  using enum platform::Key;
  const auto last = std::ssize(colors_) - 1;
  std::ptrdiff_t next = std::ptrdiff_t(ringIndex_);
  switch (key.key) {
    case kLeft: next -= 1; break;
    case kRight: next += 1; break;
    case kUp: next -= kListColumns; break;
    case kDown: next += kListColumns; break;
    case kHome: next = 0; break;
    case kEnd: next = last; break;
    default: return false;
  }
  // A step off the list is dropped, not clamped: of 40 squares, Down from 30 would give 46, so the
  // ring stays. In an empty list last is -1, and no key moves it.
  if (next >= 0 && next <= last) ringIndex_ = size_t(next);
  SyncPlatformControls();
  return true;
}

void TColorListView::PressAtRing() {
  // In an empty list the ring is at 0, where there is no colour to choose.
  if (ringIndex_ >= colors_.size()) return;
  SetSelectedIndex(ringIndex_);
  HandleEvent(kEventListColorChosen, this);
  HandleEvent(kEventListColorReleased, this);
}

std::string TColorListView::NameOf(size_t index) const {
  return InsertNumberInTemplate(GetIndexedString(kTextNumberedColor), int64_t(index) + 1);
}

LongRect TColorListView::CellRect(size_t index) const {
  // The division drops the remainder: a width of 200 gives (200 - 2) / 16 = 12, and the 6 pixels
  // left over at the right belong to no square. Points are vertical first, so index 18 lies at
  // {12, 24} before the inset.
  const int32_t side = (Size().h - 2 * kListInset.h) / kListColumns;
  const LongPoint corner = {int32_t(index) / kListColumns * side, int32_t(index) % kListColumns * side};
  return LongRect::At(corner + kListInset, {side, side});
}

std::optional<size_t> TColorListView::IndexAt(LongPoint point) const {
  for (size_t index = 0; index < colors_.size(); ++index) {
    if (CellRect(index).ContainsPoint(point)) return index;
  }
  return std::nullopt;
}

std::optional<RGB16Color> TColorListView::ColorAt(LongPoint point) const {
  const std::optional<size_t> index = IndexAt(point);
  return index ? std::optional(ShownColor(colors_[*index])) : std::nullopt;
}

void TColorListView::SetCursor(LongPoint point) {
  if (!IndexAt(point)) return TView::SetCursor(point);
  SetCursorById(allowsDeleting_ && platform::CurrentModifiers().control ? kCursorScissors
                                                                        : kCursorEyedropper);
}

void TColorListView::DoMouseCommand(LongPoint point, const platform::MouseEvent& event) {
  const std::optional<size_t> index = IndexAt(point);
  if (!index || event.button != platform::MouseButton::kLeft) return;
  if (!allowsDeleting_ || !event.modifiers.control) return TView::DoMouseCommand(point, event);
  // DeleteSelected works on the selection, so the clicked square has to be selected first.
  SetSelectedIndex(index);
  DeleteSelected();
  HandleEvent(kEventListColorDeleted, this);
}

void TColorListView::TrackMousePhase(const TrackStep& step) {
  const std::optional<size_t> index = IndexAt(step.next);
  // Off the squares the last selection stays, and a release there sends nothing.
  if (!index) return;
  SetSelectedIndex(index);
  HandleEvent(kEventListColorChosen, this);
  if (step.phase == TrackPhase::kRelease) HandleEvent(kEventListColorReleased, this);
}

void TColorListView::Draw(GraphicsPort& port, const LongRect&) {
  namespace look = platform::look;
  FillRectSolid(port, GetExtent(), ToRGB16Color(look::kEdge));
  FillRectSolid(port, GetExtent().InsetByPoint(kListInset), ToRGB16Color(look::kField));
  for (size_t index = 0; index < colors_.size(); ++index) {
    const LongRect cell = CellRect(index);
    const bool isSelected = index == selected_;
    // The accent stays visible as a frame two pixels wide. In a square of 12 the colour itself is
    // then 6 wide, against 8 when it is not selected.
    if (isSelected) FillRectSolid(port, cell, ToRGB16Color(look::kAccent));
    // Without a rim a white square would look like none.
    const LongRect rim = cell.InsetByPoint(isSelected ? LongPoint{2, 2} : LongPoint{1, 1});
    FillRectSolid(port, rim, ToRGB16Color(isSelected ? look::kField : look::kLine));
    FillRectSolid(port, rim.InsetByPoint({1, 1}), ShownColor(colors_[index]));
  }
}

void TColorListView::DescribeParts(std::vector<platform::NamedPart>& parts) const {
  for (size_t index = 0; index < colors_.size(); ++index) {
    parts.push_back({.name = NameOf(index),
                     .role = platform::NamedPart::Role::kListItem,
                     .bounds = CellRect(index),
                     .checked = index == selected_});
  }
}
