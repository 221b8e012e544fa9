/*
 * Turns key presses into scrolling of an image window and tells listeners when it has scrolled. A
 * key press goes to ScrollForKey first, and what that declines goes on to TScroller. ScrollForKey
 * works out a new translation and hands it to SetTranslation.
 */
#include "document/view/image_scroller.h"

#include <algorithm>

#include "document/view/image_view.h"
#include "document/view/pasteboard_view.h"
#include "framework/windows/input_routing.h"

namespace {

constexpr int32_t kScrollUnit = 32;
constexpr int32_t kShortStepsPerPhoto = 32;

// Rounds to the nearest pixel: a height of 1000 gives 1016 / 32 = 31, and one below 16 gives 0.
int32_t ShortStepIn(const TImageView& photo) {
  return (photo.GetImageExtent().v + kShortStepsPerPhoto / 2) / kShortStepsPerPhoto;
}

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
  // The first subview must be the pasteboard: the reference cast throws for another kind.
  const TImageView& photo = dynamic_cast<TPasteboardView&>(*SubViews().front()).ImageView();
  // A page keeps one unit of the old view in sight: a height of 250 gives 218, while one of 40
  // gives 32 instead of 8.
  const int32_t page =
      key.modifiers.shift ? ShortStepIn(photo) : std::max(Size().v - kScrollUnit, kScrollUnit);
  LongPoint to = Translation();
  switch (key.key) {
    case Key::kLeft: to.h -= kScrollUnit; break;
    case Key::kRight: to.h += kScrollUnit; break;
    case Key::kUp: to.v -= kScrollUnit; break;
    case Key::kDown: to.v += kScrollUnit; break;
    case Key::kPageUp: to.v -= page; break;
    case Key::kPageDown: to.v += page; break;
    case Key::kHome: to.Coordinate(along) = 0; break;
    case Key::kEnd: to.Coordinate(along) = MaximumTranslation().Coordinate(along); break;
    default: return false;
  }
  SetTranslation(to);
  return true;
}
