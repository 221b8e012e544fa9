/*
 * Decides what keys and presses do among the controls that are direct children of a window's
 * content. The free functions at the end build a short-lived ControlInput, which lists those
 * controls and notes the focused one, and ask it a single question. A key goes first to the
 * focused control's own handler and then, through a newly built list, to TakeKey, because the
 * handler may have changed or destroyed the window. Tab, arrows, Enter, Escape and mnemonics find
 * their target with Next, so the order of the children decides where they lead.
 */
#include "platform/qt/input/control_input.h"

#include <algorithm>
#include <utility>
#include <vector>

#include <QAbstractButton>
#include <QKeySequence>
#include <QLabel>
#include <QPointer>
#include <QRegularExpression>

#include "platform/controls/buttons.h"
#include "platform/look.h"
#include "platform/qt/qt_text.h"

namespace platform {
namespace {

enum class Direction { kForward, kBackward };

bool IsUsable(const Control& control) {
  return control.IsShown() && control.IsEnabled();
}

bool IsCancelButton(const Control& control) {
  const auto* button = dynamic_cast<const PushButton*>(&control);
  return button && button->IsCancel();
}

bool IsDefaultButton(const Control& control) {
  const auto* button = dynamic_cast<const PushButton*>(&control);
  return button && button->IsDefault();
}

// Null or another kind of control gives false, so a null focused_ may be passed. A radio button
// shares a group with itself.
bool InOneRadioGroup(const Control* a, const Control* b) {
  const auto* first = dynamic_cast<const RadioButton*>(a);
  const auto* second = dynamic_cast<const RadioButton*>(b);
  return first && second && first->Group() == second->Group();
}

bool IsOnRadio(const Control& control) {
  const auto* radio = dynamic_cast<const RadioButton*>(&control);
  return radio && radio->IsOn();
}

}  // namespace

// The controls of one window, for the time of one key or press.
class ControlInput {
public:
  // The pointers hold only until a handler runs, since that may destroy controls.
  explicit ControlInput(const QWidget& windowContent) {
    for (const QWidget* child : windowContent.findChildren<QWidget*>(Qt::FindDirectChildrenOnly)) {
      Control* control = Control::Of(child);
      if (!control) continue;
      controls_.push_back(control);
      if (control->HasFocus()) focused_ = control;
    }
  }

  static bool OfferToFocused(const QWidget& windowContent, const KeyEvent& key) {
    const Control* focused = ControlInput(windowContent).focused_;
    // A copy, so that the function outlives a call that destroys its control.
    const auto onKey = focused ? focused->onKey : nullptr;
    return onKey && onKey(key);
  }

  // A press may land on an inner part, so this climbs to the nearest widget that is a control. One
  // that cannot be used is not refused here and asks nobody.
  static bool RefusePress(const QWidget* pressed) {
    while (pressed && !Control::Of(pressed)) pressed = pressed->parentWidget();
    if (!pressed || !pressed->parentWidget()) return false;
    Control& control = *Control::Of(pressed);
    return IsUsable(control) && !ControlInput(*pressed->parentWidget()).MayTurnTo(control);
  }

  bool TakeKey(const KeyEvent& key) {
    if (key.modifiers.control || (focused_ && focused_->KeepsKey(key))) return false;
    // Without Alt a letter works as a mnemonic only while a button has the focus; elsewhere it may
    // be meant as text.
    if (IsCharacterKey(key.key)) return (key.modifiers.alt || ButtonHasFocus()) && PressMnemonic(key.key);
    if (key.modifiers.alt) return false;
    switch (key.key) {
      case Key::kTab: return MoveFocus(key.modifiers.shift ? Direction::kBackward : Direction::kForward);
      case Key::kLeft:
      case Key::kUp: return PressArrow(Direction::kBackward);
      case Key::kRight:
      case Key::kDown: return PressArrow(Direction::kForward);
      case Key::kReturn:
      case Key::kEnter: return PressOnce(key, ButtonForEnter());
      case Key::kEscape: return PressOnce(key, Next(focused_, Direction::kForward, IsCancelButton));
      default: return false;
    }
  }

  bool FocusFirst() {
    // With no starting point Next begins at the first control, and MayTurnTo has no one to ask.
    focused_ = nullptr;
    return MoveFocus(Direction::kForward);
  }

  std::vector<QWidget*> RowFrom(int top) const {
    std::vector<QWidget*> row;
    bool endsDialog = false;
    for (const Control* control : controls_) {
      if (control->Widget().y() < top) continue;
      row.push_back(&control->Widget());
      // Hidden controls join the row, but only a shown default or cancel button makes it count.
      endsDialog |= control->IsShown() && (IsDefaultButton(*control) || IsCancelButton(*control));
    }
    return endsDialog ? row : std::vector<QWidget*>();
  }

  // Walks the controls in order and carries the latest caption along. With "&Width:", a field,
  // "px" and another field, "px" does not lead to a field and is passed over, so both fields are
  // called "Width".
  void NameFields() const {
    std::string name;
    QLabel* label = nullptr;
    bool followsField = false;
    bool followsButton = false;
    for (const Control* control : controls_) {
      if (!control->IsShown()) continue;
      const std::string caption = control->Caption();
      if (dynamic_cast<const PushButton*>(control)) {
        followsButton = true;
        continue;
      }
      if (!caption.empty()) {
        // What stands behind a field may be its unit.
        if (!followsField || LeadsToField(*control)) {
          name = caption;
          // Null for a check box or radio button, which gives its name but cannot have a buddy.
          label = qobject_cast<QLabel*>(&control->Widget());
        }
        followsField = false;
        followsButton = false;
      } else if (TakesFocus(*control)) {
        // A caption does not reach beyond a button if there is another name.
        const bool hasCaption = !name.empty() && !(followsButton && !control->heading_.empty());
        const QString bare = WithoutMarks(hasCaption ? name : control->heading_);
        if (control->Widget().accessibleName() != bare) control->Widget().setAccessibleName(bare);
        // A list is called by what it shows, and needs this tie.
        if (label) std::exchange(label, nullptr)->setBuddy(&control->Widget());
        followsField = true;
      }
    }
  }

  static Control* Of(const QWidget& widget) { return Control::Of(&widget); }

  bool PushButtonHasFocus() const { return dynamic_cast<const PushButton*>(focused_); }

private:
  // The first usable control after `start` that passes the test, going round; `start` itself comes last.
  template <typename Test>
  Control* Next(const Control* start, Direction direction, Test test) const {
    // Among A, B, C, D with B as start, forward tries C, D, A, B and backward A, D, C, B. A start
    // that is not in the list, such as null, leaves the order unrotated.
    std::vector<Control*> order = controls_;
    if (direction == Direction::kBackward) std::reverse(order.begin(), order.end());
    const auto place = std::find(order.begin(), order.end(), start);
    if (place != order.end()) std::rotate(order.begin(), place + 1, order.end());
    const auto found = std::find_if(order.begin(), order.end(), [&](const Control* control) {
      return IsUsable(*control) && test(*control);
    });
    return found == order.end() ? nullptr : *found;
  }

  static bool TakesFocus(const Control& control) { return control.Widget().focusPolicy() != Qt::NoFocus; }

  // Of a group of radio buttons it is the one that is on, or else the first.
  bool IsTabStop(const Control& control) const {
    if (!dynamic_cast<const RadioButton*>(&control)) return TakesFocus(control);
    const auto isMember = [&](const Control& other) { return InOneRadioGroup(&control, &other); };
    const auto isOnMember = [&](const Control& other) { return isMember(other) && IsOnRadio(other); };
    // Next skips unusable members, so if the one that is on is disabled, the first usable member
    // takes its place.
    const Control* stop = Next(nullptr, Direction::kForward, isOnMember);
    return &control == (stop ? stop : Next(nullptr, Direction::kForward, isMember));
  }

  bool ButtonHasFocus() const { return dynamic_cast<const Button*>(focused_); }

  // After the question any control but `target` may be gone.
  bool MayTurnTo(Control& target) const {
    if (!focused_ || focused_ == &target || IsCancelButton(target)) return true;
    // Copied because the question may destroy the control that holds it. Callers must not use
    // focused_ afterwards, and may use the target only if the answer is true.
    const auto mayLeave = focused_->mayLeave;
    const TWeakRef<Control> alive = &target;
    return !mayLeave || (mayLeave() && alive);
  }

  bool MoveFocus(Direction direction) const {
    Control* next = Next(focused_, direction, [&](const Control& control) { return IsTabStop(control); });
    if (next && MayTurnTo(*next)) next->Widget().setFocus(Qt::TabFocusReason);
    // True even if the focused control refused to be left: the key is used up all the same.
    return next;
  }

  bool PressArrow(Direction direction) const {
    if (!ButtonHasFocus()) return false;
    Control* radio =
        Next(focused_, direction, [&](const Control& other) { return InOneRadioGroup(focused_, &other); });
    // No radio button matches when another kind of button has the focus, so the arrow then works
    // like Tab.
    if (!radio) return MoveFocus(direction);
    // Next comes back to the focused one when no other member is usable. Clicking it again would
    // be pointless, but the key still counts as taken.
    if (radio != focused_) FocusAndClick(*radio);
    return true;
  }

  Control* ButtonForEnter() const {
    // A focused push button goes before the default one.
    if (PushButtonHasFocus()) return focused_;
    return Next(nullptr, Direction::kForward, IsDefaultButton);
  }

  // A key that is held must not go on to answer the next dialog.
  bool PressOnce(const KeyEvent& key, Control* button) const {
    if (button && key.action == KeyEvent::Action::kDown && MayTurnTo(*button)) Click(*button);
    // A repeated key is swallowed too. Only the pointer is tested, as the click may have destroyed
    // the button.
    return button;
  }

  bool PressMnemonic(Key key) const {
    const QKeySequence wanted(Qt::ALT | static_cast<Qt::Key>(key));
    // The search starts behind the focus, so pressing a letter that several captions share goes
    // from one to the next.
    Control* target = Next(focused_, Direction::kForward, [&](const Control& control) {
      return QKeySequence::mnemonic(ToQString(control.Caption())) == wanted;
    });
    if (!target) return false;
    if (dynamic_cast<const Button*>(target)) {
      if (MayTurnTo(*target)) FocusAndClick(*target);
      return true;
    }
    Control* labelled = LabelledBy(*target);
    if (labelled && MayTurnTo(*labelled)) labelled->Widget().setFocus(Qt::ShortcutFocusReason);
    return true;
  }

  // Null while that control cannot be used.
  Control* LabelledBy(const Control& label) const {
    // Stops at the first shown control that takes focus, even a disabled one, so that the label's
    // letter does not jump to some unrelated field further on.
    const auto next =
        std::find_if(std::find(controls_.begin(), controls_.end(), &label), controls_.end(),
                     [](const Control* control) { return control->IsShown() && TakesFocus(*control); });
    if (next == controls_.end() || !IsUsable(**next)) return nullptr;
    // Searched again by tab stop, since the control found may be a radio button while another of
    // its group is on.
    return Next(&label, Direction::kForward, [&](const Control& control) { return IsTabStop(control); });
  }

  static bool LeadsToField(const Control& control) {
    const std::string caption = control.Caption();
    return dynamic_cast<const Button*>(&control) || caption.ends_with(':') ||
           !QKeySequence::mnemonic(ToQString(caption)).isEmpty();
  }

  static QString WithoutMarks(const std::string& caption) {
    // Takes the character after the mark along, so a doubled mark leaves one: "R&&D:" becomes
    // "R&D".
    static const QRegularExpression mnemonic(QStringLiteral("&(.)"));
    static const QRegularExpression colon(QStringLiteral(":$"));
    return ToQString(caption).replace(mnemonic, QStringLiteral("\\1")).remove(colon);
  }

  // The cast is unchecked: pass only controls whose widget is a QAbstractButton.
  static void Click(Control& button) { static_cast<QAbstractButton&>(button.Widget()).click(); }

  static void FocusAndClick(Control& button) {
    // Focus comes before the click, which may destroy the button. A push button leaves the focus
    // where it is.
    if (!dynamic_cast<const PushButton*>(&button)) button.Widget().setFocus(Qt::ShortcutFocusReason);
    Click(button);
  }

  std::vector<Control*> controls_;
  Control* focused_ = nullptr;
};

bool ControlsTakeKey(QWidget& windowContent, const KeyEvent& key) {
  if (key.action == KeyEvent::Action::kUp) return false;
  const QPointer<QWidget> alive = &windowContent;
  // If the handler destroyed the window, the key counts as taken and the content is not touched
  // again.
  return ControlInput::OfferToFocused(windowContent, key) || !alive ||
         ControlInput(windowContent).TakeKey(key);
}

bool FocusFirstControl(QWidget& windowContent) {
  return ControlInput(windowContent).FocusFirst();
}

Control* ControlOf(const QWidget& widget) {
  return ControlInput::Of(widget);
}

void NameControls(const QWidget& windowContent) {
  ControlInput(windowContent).NameFields();
}

bool IsPushButtonFocused(const QWidget& windowContent) {
  return ControlInput(windowContent).PushButtonHasFocus();
}

std::vector<QWidget*> EndRowOf(const QWidget& windowContent) {
  // Measured up from the lower edge: a margin, the height of a button and one gap of tolerance
  // above it.
  return ControlInput(windowContent)
      .RowFrom(windowContent.height() - look::kDialogMargin - look::kButtonHeight - look::kGap);
}

bool ControlsRefusePress(QWidget& pressed) {
  return ControlInput::RefusePress(&pressed);
}

}  // namespace platform
