#pragma once

#include <vector>

#include "platform/input.h"

class QWidget;

// What the loop asks before it hands input to the toolkit; true means that the input goes no further. Both
// may run the program's handlers, which may fail, show an alert or destroy the window.
namespace platform {

class Control;

// Tab, arrow keys, Enter, Escape and mnemonics among the controls of one window.
bool ControlsTakeKey(QWidget& windowContent, const KeyEvent& key);
bool FocusFirstControl(QWidget& windowContent);
bool IsPushButtonFocused(const QWidget& windowContent);
// The controls of the last row, if buttons stand there that end the dialog.
std::vector<QWidget*> EndRowOf(const QWidget& windowContent);
// Null if the widget is none, or only a part of one.
Control* ControlOf(const QWidget& widget);
// Gives each field, list and slider the name by which a screen reader calls it: that of the label, check box
// or radio button that leads to it.
void NameControls(const QWidget& windowContent);
// Whether the control that has the focus forbids a press on another.
bool ControlsRefusePress(QWidget& pressed);

}  // namespace platform
