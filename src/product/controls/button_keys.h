#pragma once

#include <string>
#include <vector>

#include "platform/event_loop.h"
#include "product/controls/button_bar.h"

// The keyboard's way through the column and the strip. Alt and a digit opens that section, and Alt+0 stays
// with what is shown; both put a ring on the page's first button. Tab, the arrows and a first letter move it,
// Enter and Space press. Escape, a click or any other key gives the keyboard back to the photo.
class ButtonKeys {
public:
  ButtonKeys(TQLButtonBar& sections, TQLButtonBar& tabs, TQLButtonBar& page);

private:
  struct Place {
    TQLButtonBar* bar;
    int index;
  };

  platform::Verdict LookAtInput(const platform::InputEvent& event);
  bool HandleKey(const platform::KeyEvent& key);
  void Enter(int digit);
  void Press(Place place);
  // To the next button, or the one before, whose name starts with `letter`.
  bool Move(int direction, const std::string& letter = {});
  void FocusPageLater();
  void FocusOn(std::optional<Place> place);
  std::optional<Place> Focused() const;
  std::vector<Place> EnabledPlaces() const;

  TQLButtonBar& sections_;
  TQLButtonBar& page_;
  std::vector<TQLButtonBar*> bars_;
  platform::InputFilter filter_;
};
