#pragma once

#include <string>
#include <vector>

#include "platform/event_loop.h"
#include "product/controls/button_bar.h"

// The keyboard's way through the column and the strip. Tab puts a ring on the page's first button, and so
// does Alt with a digit, which first opens that section; Alt+0 stays with what is shown. Then Tab, the arrows
// and a first letter move the ring, also to the buttons beside a card, Enter and Space press. From the last
// button, Tab comes to the words on a photo before it begins anew. Escape, a click or any other key gives the
// keyboard back to the photo.
class ButtonKeys {
public:
  ButtonKeys(TQLButtonBar& sections, TQLButtonBar& tabs, TQLButtonBar& page);

private:
  struct Place {
    TQLButtonBar* bar;
    int index;

    friend bool operator==(const Place&, const Place&) = default;
  };

  platform::Verdict LookAtInput(const platform::InputEvent& event);
  bool HandleKey(const platform::KeyEvent& key);
  void Enter(int digit);
  void Press(Place place);
  // To the next button, or the one before, whose name starts with `letter`.
  bool Move(int direction, const std::string& letter = {});
  void FocusPageLater();
  void FocusOn(std::optional<Place> place);
  std::vector<std::string> TabNames() const;
  std::optional<Place> Focused() const;
  std::vector<Place> EnabledPlaces() const;
  // In the order of Tab.
  std::vector<TQLButtonBar*> Bars() const;

  TQLButtonBar& sections_;
  TQLButtonBar& tabs_;
  TQLButtonBar& page_;
  platform::InputFilter filter_;
  Connection spareTab_;
};
