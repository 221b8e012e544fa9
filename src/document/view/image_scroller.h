#pragma once

#include "core/signal.h"
#include "framework/views/scroller.h"

// The scroller of an image window. It also scrolls for the arrow keys, Page Up, Page Down, Home and End, if
// no feature has taken them. With Shift, Page Up and Page Down go by short steps, a fixed part of the photo's
// height, and Home and End go sideways.
class TImageScroller : public TScroller {
public:
  TImageScroller();

  Signal<> scrolled;

protected:
  void DoScroll(LongPoint distance) override;
  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override;

private:
  bool ScrollForKey(const platform::KeyEvent& key);
};
