/*
 * Translates keys, modifiers and mouse buttons between Qt's values and the program's. Function
 * keys differ by a fixed offset, named keys and buttons go through tables, and characters have the
 * same value on both sides. Two further helpers find the Latin letter of a key by its place on the
 * keyboard and join a dead key's accent to a letter. Nothing here keeps state.
 */
#include "platform/qt/input/keys.h"

#include <iterator>
#include <string_view>
#include <utility>

#include <QChar>

namespace platform::qt {
namespace {

// The first match wins in both directions. Tab must stay before Backtab, or ToQtKey would turn
// kTab into Qt's Backtab.
constexpr std::pair<Key, Qt::Key> kNamedKeys[] = {
    {Key::kBackspace, Qt::Key_Backspace},
    {Key::kDelete, Qt::Key_Delete},
    {Key::kInsert, Qt::Key_Insert},
    {Key::kTab, Qt::Key_Tab},
    {Key::kTab, Qt::Key_Backtab},
    {Key::kReturn, Qt::Key_Return},
    {Key::kEnter, Qt::Key_Enter},
    {Key::kEscape, Qt::Key_Escape},
    {Key::kPageUp, Qt::Key_PageUp},
    {Key::kPageDown, Qt::Key_PageDown},
    {Key::kHome, Qt::Key_Home},
    {Key::kEnd, Qt::Key_End},
    {Key::kLeft, Qt::Key_Left},
    {Key::kRight, Qt::Key_Right},
    {Key::kUp, Qt::Key_Up},
    {Key::kDown, Qt::Key_Down},
    {Key::kShift, Qt::Key_Shift},
    {Key::kControl, Qt::Key_Control},
    {Key::kAlt, Qt::Key_Alt},
    {Key::kCapsLock, Qt::Key_CapsLock},
};

// The order is a ranking: for a set that holds both left and right, ButtonFromQt answers left.
constexpr std::pair<MouseButton, Qt::MouseButton> kButtons[] = {
    {MouseButton::kLeft, Qt::LeftButton},
    {MouseButton::kRight, Qt::RightButton},
    {MouseButton::kMiddle, Qt::MiddleButton},
};

// From the scan code of each row's first letter; X11 and Wayland share them.
constexpr std::pair<uint32_t, std::string_view> kLetterRows[] = {
    {24, "QWERTYUIOP"}, {38, "ASDFGHJKL"}, {52, "ZXCVBNM"}};

// The accents of the dead keys, from the grave one on in Qt's order.
constexpr char16_t kAccents[] = {0x300, 0x301, 0x302, 0x303, 0x304, 0x306, 0x307,
                                 0x308, 0x30A, 0x30B, 0x30C, 0x327, 0x328};

// From a function key's number in Qt to ours.
constexpr int kFunctionKeyOffset = static_cast<int>(Key::kF1) - Qt::Key_F1;

}  // namespace

Key KeyFromQt(int qtKey) {
  // Key_F3 lies two after Key_F1 and so becomes the value two after kF1.
  if (qtKey >= Qt::Key_F1 && qtKey <= Qt::Key_F12) return static_cast<Key>(qtKey + kFunctionKeyOffset);
  for (const auto& [ours, theirs] : kNamedKeys) {
    if (theirs == qtKey) return ours;
  }
  const auto character = static_cast<Key>(qtKey);
  return IsCharacterKey(character) ? character : Key::kNone;
}

int ToQtKey(Key key) {
  // Everything from kF1 up is taken for a function key, so other keys need smaller values.
  if (key >= Key::kF1) return static_cast<int>(key) - kFunctionKeyOffset;
  for (const auto& [ours, theirs] : kNamedKeys) {
    if (ours == key) return theirs;
  }
  return static_cast<int>(key);
}

// Only letters of other scripts are replaced; Latin letters, digits and signs stay, wherever they
// lie. Scan code 54 is two after the start of the row at 52 and gives 'C'. A code outside the rows
// leaves the key as it is.
int LatinQtKey(int qtKey, uint32_t scanCode) {
  const Key key = KeyFromQt(qtKey);
  const auto character = static_cast<char32_t>(key);
  if (!IsCharacterKey(key) || !QChar::isLetter(character) || QChar::script(character) == QChar::Script_Latin)
    return qtKey;
  for (const auto& [first, letters] : kLetterRows) {
    if (scanCode >= first && scanCode - first < letters.size()) return letters[scanCode - first];
  }
  return qtKey;
}

bool IsDeadKey(int qtKey) {
  // Dead keys beyond the table count as ordinary ones, which keeps the index in WithAccent within
  // its range.
  return qtKey >= Qt::Key_Dead_Grave && qtKey - Qt::Key_Dead_Grave < std::ssize(kAccents);
}

QString WithAccent(const QString& letter, int deadQtKey) {
  if (!IsDeadKey(deadQtKey)) return letter;
  const QChar accent(kAccents[deadQtKey - Qt::Key_Dead_Grave]);
  // Composition turns "e" and the acute accent into one character. "q" has no such form, stays two
  // characters long and is returned without the accent.
  const QString accented = (letter + accent).normalized(QString::NormalizationForm_C);
  return accented.size() == 1 ? accented : letter;
}

// Other modifiers, such as Meta or the keypad flag, are dropped, so a trip to ours and back loses
// them.
Modifiers ModifiersFromQt(Qt::KeyboardModifiers modifiers) {
  return {.shift = modifiers.testFlag(Qt::ShiftModifier),
          .control = modifiers.testFlag(Qt::ControlModifier),
          .alt = modifiers.testFlag(Qt::AltModifier)};
}

Qt::KeyboardModifiers ToQtModifiers(Modifiers modifiers) {
  return Qt::KeyboardModifiers()
      .setFlag(Qt::ShiftModifier, modifiers.shift)
      .setFlag(Qt::ControlModifier, modifiers.control)
      .setFlag(Qt::AltModifier, modifiers.alt);
}

MouseButton ButtonFromQt(Qt::MouseButtons buttons) {
  for (const auto& [ours, theirs] : kButtons) {
    if (buttons.testFlag(theirs)) return ours;
  }
  return MouseButton::kNone;
}

Qt::MouseButton ToQtButton(MouseButton button) {
  for (const auto& [ours, theirs] : kButtons) {
    if (ours == button) return theirs;
  }
  return Qt::NoButton;
}

}  // namespace platform::qt
