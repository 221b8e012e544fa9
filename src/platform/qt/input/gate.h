#pragma once

#include <deque>
#include <map>
#include <memory>
#include <optional>

#include <QEvent>
#include <QObject>
#include <QPointer>
#include <QWidget>

#include "platform/input.h"

class QInputEvent;
class QInputMethodEvent;
class QKeyEvent;
class QMouseEvent;
class QTabletEvent;
class QWheelEvent;

namespace platform::qt {

// Input that Qt was about to deliver.
struct HeldInput {
  QPointer<QObject> receiver;  // a QWindow; for composed text, the field
  QPointer<QWidget> topLevel;
  // Empty for what only Qt needs to hear: composed text, a release that the program took while polling.
  std::optional<InputEvent> event;
  std::shared_ptr<QEvent> original;
  bool pointerLeft = false;  // no input, only its place among it

  template <typename Event>
  const Event* As() const {
    return event ? std::get_if<Event>(&*event) : nullptr;
  }
};

// Catches all keyboard and mouse input before Qt delivers it, and holds it until the loop hands it on.
class Gate : public QObject {
public:
  Gate();
  ~Gate() override;
  // Null without a Host.
  static Gate* Current();

  std::deque<HeldInput>& Waiting() { return waiting_; }

  // Lets Qt deliver it at last. Answers whether a widget accepted it.
  bool HandOn(const HeldInput& input);
  // Puts the syllable or word that an input method still works on into its field.
  void FinishComposing();
  // Those of the input handed on last.
  Modifiers ModifiersHandedOn() const { return modifiersHandedOn_; }

  // As of the newest input.
  LongPoint Pointer() const { return pointer_; }
  Pen PenState() const { return pen_; }
  bool HasSeenPen() const { return tabletReading_.has_value(); }
  QWidget* TopLevelWithPointer() const { return topLevelWithPointer_; }
  Modifiers HeldModifiers() const { return modifiers_; }
  bool IsCapsLockOn() const { return capsLock_; }
  bool IsKeyDown(Key key) const;
  Qt::MouseButtons HeldButtons() const;
  // Qt forgets them when a drag of its own is cancelled. They count until the mouse says otherwise.
  void RememberButtons(Qt::MouseButtons buttons) { rememberedButtons_ = buttons; }

  bool eventFilter(QObject* receiver, QEvent* event) override;

private:
  struct TabletReading {
    quint64 timestamp;
    Pen pen;
  };

  bool Catch(QWindow& window, QEvent& event);
  bool CatchInputMethod(QWidget& field, QEvent& event);
  void LeaveOutEcho(QInputMethodEvent& event);
  void CatchMouse(QWindow& window, const QMouseEvent& event, MouseEvent::Action action);
  void CatchWheel(QWindow& window, const QWheelEvent& event);
  void CatchKey(QWindow& window, const QKeyEvent& event);
  QString JoinAccent(const QKeyEvent& press);
  void NoteTablet(const QTabletEvent& event);
  void MarkDoubleClick();
  void Hold(QWindow& window, InputEvent event, QEvent* original);
  Ticks TimeOf(const QInputEvent& event);
  void HandOnDoubleClick(QObject& window, QMouseEvent& press);

  std::deque<HeldInput> waiting_;
  bool handingOn_ = false;
  bool hidingPress_ = false;
  bool finishing_ = false;
  QString finishedText_;  // by the last click that found some unfinished
  Modifiers modifiersHandedOn_;

  LongPoint pointer_;
  Qt::MouseButtons rememberedButtons_;
  Pen pen_;
  std::optional<TabletReading> tabletReading_;
  QPointer<QWidget> topLevelWithPointer_;
  Modifiers modifiers_;
  bool capsLock_ = false;
  int deadKey_ = 0;                   // the accent that waits for its letter
  std::map<uint32_t, Key> keysDown_;  // by scan code, for a key may change its meaning while it is down
  std::optional<std::chrono::milliseconds> clockOffset_;  // from the desktop's time stamps to our clock
  Ticks newestTime_ = 0;
};

}  // namespace platform::qt
