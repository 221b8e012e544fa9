// What the mouse and the keys do in a TQLFileThumbListView.

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "core/scope_guard.h"
#include "framework/application/application_base.h"
#include "framework/menus/menu_commands.h"
#include "framework/palettes/palette_drawing.h"
#include "framework/windows/window.h"
#include "framework/windows/window_list.h"
#include "platform/cursor.h"
#include "platform/desktop.h"
#include "platform/frame.h"
#include "platform/transfer/drag_and_drop.h"
#include "product/galleries/thumbnails/thumb_list_view.h"

namespace {

// Counted in each direction by itself: 5 down and 5 across is still a click, 6 either way starts a
// drag.
constexpr int32_t kThumbSlack = 5;  // a press that moves no further is a click

// Where there is no window only the bare work area will do; otherwise it must be a document window
// that WindowAt finds too.
bool TakesDraggedFile(LongPoint screenPoint) {
  const platform::InputTarget target = platform::TargetAt(screenPoint);
  if (!target.window) return target.part == platform::InputTarget::Part::kWorkArea;
  return target.window->Kind() == platform::WindowKind::kDocument && WindowAt(screenPoint);
}

}  // namespace

// A name that had to be cut is told in full.
void TQLFileThumbListView::SetCursor(LongPoint point) {
  const std::optional<int> index = HitTest(point);
  const bool isCut = index && MeasureLabel(entries_[*index].name) > side_;
  GetWindow()->PlatformWindow().SetContentTip(isCut ? entries_[*index].name : "");
  platform::SetCursor(index ? platform::StandardCursor::kPointingHand : platform::StandardCursor::kArrow);
}

void TQLFileThumbListView::DoMouseCommand(LongPoint point, const platform::MouseEvent& event) {
  const std::optional<int> index = HitTest(point);
  // Worked out before Select changes selection_, or any double click would seem to hit the
  // selected cell. A second click on another cell thus only selects it.
  const bool isSecondClick = event.clicks == 2 && index == selection_;
  SetHasKeys(true);
  Select(index);
  if (event.button != platform::MouseButton::kLeft || !index) return;
  isSecondClick ? OpenSelection() : TrackPress(*index, event);
}

void TQLFileThumbListView::OpenSelection() {
  const std::optional<ThumbEntry> entry = GetSelectedEntry();
  if (!entry) return;
  // The keys are given up before onOpen runs, so that the list no longer takes them from whatever
  // opens.
  SetHasKeys(false);
  InvalidateMenuState();
  onOpen(*entry);
}

void TQLFileThumbListView::TrackPress(int index, const platform::MouseEvent& press) {
  // Draws the new selection now, since the loop below holds on to the events until the button is
  // up or a drag begins.
  UpdateNow();
  for (;;) {
    const platform::MouseEvent event = platform::NextDragEvent();
    const LongPoint moved = event.screenPoint - press.screenPoint;
    if (std::max(std::abs(moved.v), std::abs(moved.h)) > kThumbSlack) break;
    if (event.action == platform::MouseEvent::Action::kUp) return;
  }
  const std::optional<LongPoint> end = TrackDrag(index, press);
  if (!end || !TakesDraggedFile(*end)) return;
  SetHasKeys(false);
  // A copy, so that onDrop may replace the entries without losing the one it was given.
  const ThumbEntry entry = entries_[index];
  onDrop(entry, *end);
}

// Answers where it was let go; nothing after Escape, and when it went to another program.
std::optional<LongPoint> TQLFileThumbListView::TrackDrag(int index, const platform::MouseEvent& press) {
  const LongRect grabbed = PictureRoom(index) + LocalToScreenPoint({});
  // Takes the outline away on each way out of the loop.
  const ScopeExit hide(platform::HideOverlay);
  while (!platform::TakeKeyPress(platform::Key::kEscape)) {
    const platform::MouseEvent event = platform::NextDragEvent();
    if (event.action == platform::MouseEvent::Action::kUp) return event.screenPoint;
    platform::SetCursor(platform::StandardCursor::kClosedHand);
    // The outline moves by the distance from the press, so it keeps its place relative to the
    // pointer.
    platform::ShowOverlay(OutlineBand(grabbed + (event.screenPoint - press.screenPoint)));
    // Only outside the application's frame, with the button still down, is the file offered to
    // other programs.
    if (Application().Frame().Bounds().ContainsPoint(event.screenPoint) || !platform::IsButtonStillDown())
      continue;
    platform::HideOverlay();
    const auto outcome = platform::DragToOtherPrograms({platform::OfferFile(entries_[index].file)});
    // After kReturned the loop goes on as before. Any other outcome ends the drag with no point,
    // so TrackPress doesn't call onDrop.
    if (outcome != platform::DragOutcome::kReturned) break;
  }
  return std::nullopt;
}

void TQLFileThumbListView::SetHasKeys(bool hasKeys) {
  // Redraws only on a real change, and only the cell with the ring.
  if (std::exchange(hasKeys_, hasKeys) != hasKeys) Invalidate(GetCellRect(CurrentIndex()));
}

// Passes everything on except a key that TakeKey used. Whether the list may still have the keys is
// checked at each input.
platform::Verdict TQLFileThumbListView::LookAtInput(const platform::InputEvent& event,
                                                    const platform::InputTarget& target) {
  if (!hasKeys_) return platform::Verdict::kPass;
  if (!GetWindow() || !IsShown() || Application().Modal().InModalState()) {
    SetHasKeys(false);
  } else if (const auto* mouse = std::get_if<platform::MouseEvent>(&event)) {
    if (mouse->action == platform::MouseEvent::Action::kDown && WindowOf(target.window) != GetWindow())
      SetHasKeys(false);
  } else if (const auto* key = std::get_if<platform::KeyEvent>(&event)) {
    // The release of a key that was just taken must not end the list's hold on the keys.
    if (key->action == platform::KeyEvent::Action::kUp) return platform::Verdict::kPass;
    // With a modifier even an arrow key is not for the list: it passes on and the list gives up
    // the keys.
    if (key->modifiers == platform::Modifiers{} && TakeKey(key->key)) return platform::Verdict::kTaken;
    SetHasKeys(false);
  }
  return platform::Verdict::kPass;
}

bool TQLFileThumbListView::TakeKey(platform::Key key) {
  using platform::Key;
  const int last = static_cast<int>(entries_.size()) - 1;
  // The full rows in sight times the columns, but at least one row: a height of 400 with cells 130
  // high and 4 columns gives 3 * 4 = 12.
  const int page = std::max(GetVisibleRect().Height() / GetCellSize().v, 1) * GetColumns();
  const auto move = [&](int by) {
    // Stops at both ends: from 5, down by 4 with last = 6 gives 6. Without a selection any move,
    // even End, selects the first entry.
    if (last >= 0) Select(selection_ ? std::clamp(*selection_ + by, 0, last) : 0);
  };
  switch (key) {
    case Key::kLeft: move(-1); break;
    case Key::kRight: move(1); break;
    case Key::kUp: move(-GetColumns()); break;
    case Key::kDown: move(GetColumns()); break;
    case Key::kPageUp: move(-page); break;
    case Key::kPageDown: move(page); break;
    // Going back by last reaches 0 from any index, thanks to the clamp.
    case Key::kHome: move(-last); break;
    case Key::kEnd: move(last); break;
    case Key::kReturn:
    case Key::kEnter: OpenSelection(); break;
    case Key::kDelete:
    case Key::kBackspace:
      // The key counts as taken even if there is nothing to delete, so it doesn't reach anything
      // else.
      if (selection_ && onDelete) onDelete();
      break;
    default: return false;
  }
  return true;
}
