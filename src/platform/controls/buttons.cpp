/*
 * Wraps Qt's buttons as controls: Button looks after the caption and the click, and each kind adds
 * its own state. That state lives in the widget and is read back from it. A click is passed on as
 * onClick, but a state set by code is not, since Qt does not emit clicked for setChecked.
 */
#include "platform/controls/buttons.h"

#include <QCheckBox>
#include <QPushButton>
#include <QRadioButton>

#include "platform/qt/qt_text.h"
#include "platform/qt/style/house_painting.h"
#include "platform/qt/style/house_style.h"

namespace platform {
namespace {

// A click leaves its state as it is and unchecks no sibling, so it changes only when SetOn is
// called.
class PassiveRadioButton : public QRadioButton {
public:
  PassiveRadioButton() { setAutoExclusive(false); }

protected:
  void nextCheckState() override {}
};

// Mouse events go through to what lies beneath, and without the focus it paints nothing, so it
// serves the keyboard alone.
class UnseenButton : public QPushButton {
public:
  UnseenButton() { setAttribute(Qt::WA_TransparentForMouseEvents); }

protected:
  // With the soft ring of the style around it, as a field has.
  void paintEvent(QPaintEvent*) override {
    if (!hasFocus()) return;
    QPainter painter(this);
    painting::Box(painter, rect(), Qt::transparent, ToQColor(look::kAccent), look::kButtonCorner);
  }
};

// The cast is unchecked: a widget given to Button must be a QAbstractButton, and one given to
// PushButton a QPushButton.
QAbstractButton& AsButton(QWidget& widget) {
  return static_cast<QAbstractButton&>(widget);
}

QPushButton& AsPushButton(QWidget& widget) {
  return static_cast<QPushButton&>(widget);
}

}  // namespace

Button::Button(std::unique_ptr<QWidget> widget, std::string_view caption) : Control(std::move(widget)) {
  Widget().setFocusPolicy(Qt::TabFocus);
  SetCaption(caption);
  QObject::connect(&AsButton(Widget()), &QAbstractButton::clicked, [this] { Notify(onClick); });
}

void Button::SetCaption(std::string_view caption) {
  // Comes first, because setText takes a shortcut from an & in the caption, which the next line
  // removes.
  AsButton(Widget()).setText(ToQString(caption));
  AsButton(Widget()).setShortcut({});  // Qt's own mnemonic would not ask the field that has the focus
}

std::string Button::Caption() const {
  return AsButton(Widget()).text().toStdString();
}

PushButton::PushButton(std::string_view caption) : PushButton(std::make_unique<QPushButton>(), caption) {}

PushButton::PushButton(std::unique_ptr<QWidget> widget, std::string_view caption)
    : Button(std::move(widget), caption) {
  // Otherwise a button in a dialog would become the default one as soon as it had the focus.
  AsPushButton(Widget()).setAutoDefault(false);
}

void PushButton::SetDefault(bool isDefault) {
  AsPushButton(Widget()).setDefault(isDefault);
}

bool PushButton::IsDefault() const {
  return AsPushButton(Widget()).isDefault();
}

KeyboardButton::KeyboardButton() : PushButton(std::make_unique<UnseenButton>(), {}) {}

void KeyboardButton::SetName(std::string_view name) {
  Widget().setAccessibleName(ToQString(name));
}

CheckBox::CheckBox(std::string_view caption) : Button(std::make_unique<QCheckBox>(), caption) {}

void CheckBox::SetChecked(bool checked) {
  AsButton(Widget()).setChecked(checked);
}

bool CheckBox::IsChecked() const {
  return AsButton(Widget()).isChecked();
}

RadioButton::RadioButton(std::string_view caption)
    : Button(std::make_unique<PassiveRadioButton>(), caption) {}

void RadioButton::SetOn(bool on) {
  AsButton(Widget()).setChecked(on);
}

bool RadioButton::IsOn() const {
  return AsButton(Widget()).isChecked();
}

}  // namespace platform
