#include "document/view/image_scroller.h"

#include <algorithm>

#include "framework/windows/input_routing.h"

namespace {

constexpr int32_t kScrollUnit = 32;

}  // namespace

TImageScroller::TImageScroller() : TScroller({}, {}, kBothScrollBars) {
  SetScrollUnits({kScrollUnit, kScrollUnit});
}

void TImageScroller::DoScroll(LongPoint distance) {
  TScroller::DoScroll(distance);
  scrolled.Emit();
}

void TImageScroller::DoEvent(EventNumber number, TEventTarget* source, TEvent* event) {
  TInputEventRecord* input = number == kEventKeyDown ? KeyRecordOf(event) : nullptr;
  if (input && ScrollForKey(*input->Key())) {
    input->taken = true;
  } else {
    TScroller::DoEvent(number, source, event);
  }
}

bool TImageScroller::ScrollForKey(const platform::KeyEvent& key) {
  using platform::Key;
  if (key.modifiers.alt) return false;

  const Orientation along = key.modifiers.shift ? Orientation::kHorizontal : Orientation::kVertical;
  const int32_t page = std::max(Size().Coordinate(along) - kScrollUnit, kScrollUnit);
  LongPoint to = Translation();
  switch (key.key) {
    case Key::kLeft: to.h -= kScrollUnit; break;
    case Key::kRight: to.h += kScrollUnit; break;
    case Key::kUp: to.v -= kScrollUnit; break;
    case Key::kDown: to.v += kScrollUnit; break;
    case Key::kPageUp: to.Coordinate(along) -= page; break;
    case Key::kPageDown: to.Coordinate(along) += page; break;
    case Key::kHome: to.Coordinate(along) = 0; break;
    case Key::kEnd: to.Coordinate(along) = MaximumTranslation().Coordinate(along); break;
    default: return false;
  }
  SetTranslation(to);
  return true;
}
