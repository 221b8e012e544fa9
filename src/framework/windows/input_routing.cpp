#include "framework/windows/input_routing.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "framework/events/event_filter.h"
#include "framework/events/event_loop.h"
#include "framework/features/features.h"
#include "framework/windows/window.h"
#include "framework/windows/window_list.h"
#include "platform/cursor.h"

using platform::Key;
using platform::KeyEvent;
using platform::Verdict;

namespace {

struct Hover {
  TWeakRef<TView> view;
};

TWeakRef<TView>& HotView() {
  return GetFeatures().Shared<Hover>().view;
}

void TellHotView(LongPoint screenPoint, HoverPhase phase) {
  TView* view = HotView().Get();
  if (view && view->GetWindow()) view->DoMouseOver(view->ScreenToLocalPoint(screenPoint), phase);
}

void MoveHover(TView* viewUnderPointer, LongPoint screenPoint) {
  TView* wanting = viewUnderPointer;
  while (wanting && !wanting->WantsHover()) wanting = wanting->SuperView();

  if (const TWeakRef<TView> next = wanting; HotView() != wanting) {
    EndHover();
    HotView() = next;
    TellHotView(screenPoint, HoverPhase::kEnter);
  }
  TellHotView(screenPoint, HoverPhase::kInside);
}

std::optional<EventNumber> EventNumberFor(const KeyEvent& key) {
  if (key.key == Key::kShift || key.key == Key::kControl || key.key == Key::kAlt) return std::nullopt;
  if (key.action != KeyEvent::Action::kUp) return key.modifiers.control ? kEventCommandKey : kEventKeyDown;
  if (key.modifiers == platform::Modifiers{}) return kEventKeyUp;
  return std::nullopt;
}

bool ConcernsFilters(const TInputEventRecord& input) {
  if (const KeyEvent* key = input.Key()) return key->action != KeyEvent::Action::kUp && !key->isForField;
  return input.Mouse() && input.Mouse()->action != platform::MouseEvent::Action::kMove;
}

}  // namespace

TInputEventRecord* KeyRecordOf(TEvent* event) {
  auto* record = dynamic_cast<TInputEventRecord*>(event);
  return record && record->Key() ? record : nullptr;
}

bool StartsSomething(const platform::InputEvent& event) {
  if (const auto* mouse = std::get_if<platform::MouseEvent>(&event)) {
    return mouse->action == platform::MouseEvent::Action::kDown;
  }
  const auto* key = std::get_if<platform::KeyEvent>(&event);
  return !key || key->action != platform::KeyEvent::Action::kUp;
}

Verdict OfferToEventFilters(const platform::InputEvent& event) {
  // The target under an alert must not take the keys and clicks that answer it.
  if (EventLoop().Modal().IsInside(ModalKind::kAlert)) return Verdict::kPass;

  TInputEventRecord input(event);
  TEventFilter* filter = EventLoop().GetTarget().FirstEnabledFilter();
  return filter && ConcernsFilters(input) && filter->FilterInputEvent(input) ? Verdict::kTaken
                                                                             : Verdict::kPass;
}

Verdict SendKeyToTarget(const KeyEvent& key) {
  TInputEventRecord input(key);
  if (const auto number = EventNumberFor(key); number && !key.isForField) {
    EventLoop().GetTarget().HandleEvent(*number, nullptr, &input);
  }
  AdjustCursorNow();  // tools show what their modifiers will do
  return input.taken ? Verdict::kTaken : Verdict::kPass;
}

Verdict OfferKeyToHelp(const KeyEvent& key, int32_t topic) {
  if (key.key != Key::kF1 || key.modifiers != platform::Modifiers{}) return Verdict::kPass;
  if (key.action == KeyEvent::Action::kDown) EventLoop().Hooks().helpRequested.Emit(topic);
  return Verdict::kTaken;
}

Verdict OfferKeyToPhotos(const KeyEvent& key) {
  if ((key.key != Key::kTab && key.key != Key::kF6) || !key.modifiers.control || key.modifiers.alt)
    return Verdict::kPass;
  std::vector<TWindow*> windows = DocumentWindows();
  std::erase_if(windows, [](const TWindow* window) { return !window->IsShown(); });
  if (key.action == KeyEvent::Action::kUp || windows.size() < 2) return Verdict::kTaken;
  if (key.modifiers.shift) std::ranges::reverse(windows);
  const auto active = std::ranges::find(windows, ActiveDocumentWindow());
  const bool isLast = active == windows.end() || active + 1 == windows.end();
  (isLast ? windows.front() : active[1])->Select();
  return Verdict::kTaken;
}

void AdjustCursor(LongPoint screenPoint) {
  TWindow* window = WindowAt(screenPoint);
  if (!window || !window->GetsMouse()) {
    if (window) platform::SetCursor(platform::StandardCursor::kArrow);
    EndHover();
    return;
  }

  const TWeakRef<TView> view = &window->ViewAt(window->ScreenToLocalPoint(screenPoint));
  if ((window->IsActive() || PosedWindow()) && view->GetWindow()) {
    view->SetCursor(view->ScreenToLocalPoint(screenPoint));
  } else {
    platform::SetCursor(platform::StandardCursor::kArrow);
  }
  MoveHover(view.Get(), screenPoint);
}

void AdjustCursorNow() {
  AdjustCursor(platform::PointerPosition());
}

void EndHover() {
  const TWeakRef<TView> view = std::exchange(HotView(), nullptr);
  if (view && view->GetWindow()) view->DoMouseOver({}, HoverPhase::kLeave);
}
