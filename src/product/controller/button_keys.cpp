/*
 * Lets the keyboard walk over the button bars and press what it stands on. The filter shows input
 * to LookAtInput, which leaves keys to HandleKey. From there Move changes the focus, Press emits
 * the bar's signal, and Enter picks a section by its digit. The focus is not stored here but read
 * from the bars, and places are gathered afresh for each move, because pages change. Work that
 * must follow a press goes through PostPress.
 */
#include "product/controller/button_keys.h"

#include <algorithm>

#include "document/view/image_view.h"
#include "foundation/text/text.h"
#include "framework/application/application_base.h"
#include "framework/palettes/palette_manager.h"
#include "framework/windows/window.h"
#include "product/controller/product_app.h"
#include "product/galleries/thumbnails/file_thumb_panel.h"

using platform::Key;
using platform::KeyEvent;
using platform::Verdict;

namespace {

// As that of the designs has on the step that opens it.
bool HasAGalleryTheKeys() {
  return std::ranges::any_of(Palettes().Panels(), [](const TPalettePanel* panel) {
    const auto* gallery = dynamic_cast<const TQLFileThumbPanel*>(panel);
    return gallery && gallery->IsPanelShown() && gallery->List().HasKeys();
  });
}

}  // namespace

// Both the filter and the connection hold `this`, and the bars are kept by reference, so the bars
// must outlive this object. HandleKey leaves Tab alone while no button has the focus. The spare
// Tab is what brings the focus in.
ButtonKeys::ButtonKeys(TQLButtonBar& sections, TQLButtonBar& tabs, TQLButtonBar& page)
    : sections_(sections),
      tabs_(tabs),
      page_(page),
      filter_([this](const platform::InputEvent& event, const auto&) { return LookAtInput(event); }),
      spareTab_(Application().Hooks().spareTabPressed.Connect([this](const KeyEvent& key) {
        if (!Application().Modal().InModalState()) Move(key.modifiers.shift ? -1 : 1);
      })) {}

Verdict ButtonKeys::LookAtInput(const platform::InputEvent& event) {
  if (Application().Modal().InModalState()) return Verdict::kPass;
  if (const auto* mouse = std::get_if<platform::MouseEvent>(&event)) {
    // A click takes the focus away but still reaches its target.
    if (mouse->action == platform::MouseEvent::Action::kDown) FocusOn(std::nullopt);
    return Verdict::kPass;
  }
  const auto* key = std::get_if<KeyEvent>(&event);
  // Shift by itself must not get as far as dropping the focus, or Shift+Tab would lose its place
  // before Tab arrives.
  if (!key || key->action == KeyEvent::Action::kUp || key->key == Key::kShift) return Verdict::kPass;
  if (HandleKey(*key)) return Verdict::kTaken;
  // A key that no button wants ends the walk and goes on to others.
  FocusOn(std::nullopt);
  return Verdict::kPass;
}

bool ButtonKeys::HandleKey(const KeyEvent& key) {
  if (key.modifiers.control) return false;
  if (key.modifiers.alt) {
    // With three sections, Alt with 0 to 3 is taken and Alt with 4 is not. Keys below '0' come out
    // negative.
    const int digit = static_cast<int>(key.key) - '0';
    if (digit < 0 || digit > std::ssize(sections_.Buttons())) return false;
    Enter(digit);
    return true;
  }
  const std::optional<Place> focused = Focused();
  if (!focused) return false;
  switch (key.key) {
    case Key::kTab: {
      // From the last button on, by way of the words on a photo.
      const std::vector<Place> places = EnabledPlaces();
      // At the end, which is the first place when Shift is held, the answer is false. LookAtInput
      // then drops the focus and passes the Tab on.
      const bool isLast =
          !places.empty() && *focused == (key.modifiers.shift ? places.front() : places.back());
      return !isLast && Move(key.modifiers.shift ? -1 : 1);
    }
    case Key::kRight:
    case Key::kDown: return Move(1);
    case Key::kLeft:
    case Key::kUp: return Move(-1);
    case Key::kEscape: FocusOn(std::nullopt); return true;
    case Key::kReturn:
    case Key::kEnter:
    case Key::kSpace:
      // Repeats of a held key are swallowed without pressing again.
      if (key.action == KeyEvent::Action::kDown) Press(*focused);
      return true;
    default: return !key.text.empty() && Move(1, key.text);
  }
}

void ButtonKeys::Enter(int digit) {
  // Digit 0 presses nothing and just brings the focus to the page. Digit 2 means index 1, and a
  // section that is already checked is not pressed anew.
  if (digit > 0 && !sections_.Buttons()[digit - 1].part.checked) sections_.pressed.Emit(digit - 1);
  FocusPageLater();
}

// After a button of the page or beside a card, Enter and Escape are for what that has begun in the photo,
// unless it was an activity, which has steps of its own.
void ButtonKeys::Press(Place place) {
  FocusOn(std::nullopt);
  // The button may have been disabled since it got the focus.
  if (!place.bar->Buttons()[place.index].part.enabled) return;
  // Taken before the press and copied into the posted call, which compares them with the names
  // found then. Different names mean that an activity has brought its own steps, and the page gets
  // the focus.
  const std::vector<std::string> steps = TabNames();
  place.bar->pressed.Emit(place.index);
  if (place.bar == &tabs_ || place.bar == &sections_) return FocusPageLater();
  PostPress([this, steps] {
    if (TabNames() != steps) FocusPageLater();
  });
}

std::vector<std::string> ButtonKeys::TabNames() const {
  std::vector<std::string> names;
  for (const auto& button : tabs_.Buttons()) names.push_back(button.part.name);
  return names;
}

// The press has only been posted, so the page is not there yet, and a question may come first.
void ButtonKeys::FocusPageLater() {
  // The places are gathered inside the posted call, not before it, so they belong to the page that
  // is there by then. A gallery that has the keys keeps them.
  PostPress([this] {
    const std::vector<Place> places = EnabledPlaces();
    if (!places.empty() && !HasAGalleryTheKeys()) FocusOn(places.front());
  });
}

bool ButtonKeys::Move(int direction, const std::string& letter) {
  std::vector<Place> places = EnabledPlaces();
  if (direction < 0) std::ranges::reverse(places);
  const auto current =
      std::ranges::find_if(places, [](Place place) { return place.bar->FocusedButton() == place.index; });
  // Puts the focused place last. With A, B, C, D and the focus on B the order becomes C, D, A, B,
  // so C is next, and after D comes A. Backwards, the reversed list gives A. Without a focus
  // nothing is turned, and the first place, or the last one backwards, is chosen.
  if (current != places.end()) std::ranges::rotate(places, current + 1);

  // An empty letter fits any name, so plain moves take the first place. A letter that fits just
  // the focused button comes round to it again.
  const auto next = std::ranges::find_if(places, [&](Place place) {
    return UpperCase(place.bar->Buttons()[place.index].part.name).starts_with(UpperCase(letter));
  });
  if (next != places.end()) FocusOn(*next);
  return next != places.end();
}

// Cleared on the bars first, so that no two of them show a focus.
void ButtonKeys::FocusOn(std::optional<Place> place) {
  for (TQLButtonBar* bar : Bars()) bar->FocusButton(std::nullopt);
  if (place) place->bar->FocusButton(place->index);
}

std::optional<ButtonKeys::Place> ButtonKeys::Focused() const {
  for (TQLButtonBar* bar : Bars()) {
    if (const auto index = bar->FocusedButton()) return Place{bar, *index};
  }
  return std::nullopt;
}

// This order is the order of the walk: the page, the tabs, bars in the photo's window if one is
// active, then the sections.
std::vector<TQLButtonBar*> ButtonKeys::Bars() const {
  std::vector<TQLButtonBar*> bars = {&page_, &tabs_};
  if (const TImageView* photo = ActiveImageView()) {
    for (const auto& view : photo->GetWindow()->SubViews()) {
      if (auto* bar = dynamic_cast<TQLButtonBar*>(view.get())) bars.push_back(bar);
    }
  }
  bars.push_back(&sections_);
  return bars;
}

std::vector<ButtonKeys::Place> ButtonKeys::EnabledPlaces() const {
  std::vector<Place> places;
  for (TQLButtonBar* bar : Bars()) {
    for (int index = 0; index < std::ssize(bar->Buttons()); ++index) {
      if (bar->Buttons()[index].part.enabled) places.push_back({bar, index});
    }
  }
  return places;
}
