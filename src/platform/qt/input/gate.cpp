#include "platform/qt/input/gate.h"

#include <algorithm>
#include <utility>

#include <QApplication>
#include <QInputMethod>
#include <QKeyEvent>
#include <QMenu>
#include <QTabletEvent>
#include <QWindow>

#include "core/scope_guard.h"
#include "platform/qt/input/keys.h"
#include "platform/qt/qt_geometry.h"

namespace platform::qt {
namespace {

using std::chrono::milliseconds;

Gate* currentGate = nullptr;

// A time stamp that seems older than this comes from a clock that was set back or wrapped around.
constexpr std::chrono::minutes kLongestDelay{1};

// Qt's own copies of pointer events share their points with the device, which moves them on: a stored press
// would lie where the pointer is now. So events are stored as values and built anew for delivery.
struct StoredPointerEvent : QEvent {
  explicit StoredPointerEvent(const QSinglePointEvent& event)
      : QEvent(event.type()),
        local(event.position()),
        global(event.globalPosition()),
        button(event.button()),
        buttons(event.buttons()),
        modifiers(event.modifiers()),
        timestamp(event.timestamp()) {}

  QPointF local;
  QPointF global;
  Qt::MouseButton button;
  Qt::MouseButtons buttons;
  Qt::KeyboardModifiers modifiers;
  quint64 timestamp;
};

LongPoint PixelOf(QPointF point) {
  return FromQt(point.toPoint());
}

std::string TypedText(const QString& text) {
  return text.isEmpty() || text.front().category() == QChar::Other_Control ? "" : text.toStdString();
}

QKeyEvent Retyped(const QKeyEvent& event, int key, const QString& text) {
  return QKeyEvent(event.type(), key, event.modifiers(), event.nativeScanCode(), event.nativeVirtualKey(),
                   event.nativeModifiers(), text, event.isAutoRepeat());
}

// A caption is reached by its letter, whatever script is typed. A menu looks for that in the text; a field
// would write it.
QKeyEvent ForCaptions(const QKeyEvent& event, bool isMenuOpen) {
  const int key = LatinQtKey(event.key(), event.nativeScanCode());
  const QString letter = key == event.key() ? event.text() : QString(QChar(key));
  return Retyped(event, key, isMenuOpen ? letter : QString());
}

bool IsKeyRepeat(const HeldInput& input) {
  const auto* key = input.As<KeyEvent>();
  return key && key->action == KeyEvent::Action::kRepeat;
}

}  // namespace

Gate::Gate() {
  currentGate = this;
  qApp->installEventFilter(this);
}

Gate::~Gate() {
  currentGate = nullptr;
}

Gate* Gate::Current() {
  return currentGate;
}

bool Gate::IsKeyDown(Key key) const {
  switch (key) {
    case Key::kShift: return modifiers_.shift;
    case Key::kControl: return modifiers_.control;
    case Key::kAlt: return modifiers_.alt;
    default: return std::ranges::any_of(keysDown_, [&](const auto& entry) { return entry.second == key; });
  }
}

Qt::MouseButtons Gate::HeldButtons() const {
  return QGuiApplication::mouseButtons() | rememberedButtons_;
}

bool Gate::eventFilter(QObject* receiver, QEvent* event) {
  if (handingOn_) {
    if (event->type() == QEvent::InputMethod) LeaveOutEcho(static_cast<QInputMethodEvent&>(*event));
    return hidingPress_ && receiver->isWidgetType() && event->type() == QEvent::MouseButtonPress;
  }
  if (receiver->isWindowType()) return Catch(*static_cast<QWindow*>(receiver), *event);
  return receiver->isWidgetType() && CatchInputMethod(*static_cast<QWidget*>(receiver), *event);
}

// An input method sends its text, and the keys that it has no use for, straight to the field. Neither may
// overtake what was typed before.
bool Gate::CatchInputMethod(QWidget& field, QEvent& event) {
  const bool isKey = event.type() == QEvent::KeyPress || event.type() == QEvent::KeyRelease;
  if (QWindow* window = field.window()->windowHandle(); isKey && window) return Catch(*window, event);
  if (event.type() != QEvent::InputMethod) return false;
  waiting_.push_back({.receiver = &field, .original = std::shared_ptr<QEvent>(event.clone())});
  return true;
}

// The method counts what still waits as shown: handed on after the click, it would appear a second time.
void Gate::FinishComposing() {
  const ScopedValue handingOn(handingOn_, true);
  const auto isComposed = [](const HeldInput& input) {
    return input.original && input.original->type() == QEvent::InputMethod;
  };
  for (const HeldInput& input : waiting_) {
    if (isComposed(input)) HandOn(input);
  }
  std::erase_if(waiting_, isComposed);
  const ScopedValue finishing(finishing_, true);
  if (QGuiApplication::focusObject()) QGuiApplication::inputMethod()->commit();
}

// Told that its work is finished for it, a method may write the same text once more, into whatever has the
// focus by then. New text of the user's own would first be shown unfinished.
void Gate::LeaveOutEcho(QInputMethodEvent& event) {
  const QString text = event.commitString();
  if (finishing_) {
    finishedText_ = text;
  } else if (!text.isEmpty() || !event.preeditString().isEmpty()) {
    if (text == std::exchange(finishedText_, {})) event.setCommitString({});
  }
}

bool Gate::Catch(QWindow& window, QEvent& event) {
  using enum MouseEvent::Action;
  switch (event.type()) {
    case QEvent::MouseButtonPress: CatchMouse(window, static_cast<QMouseEvent&>(event), kDown); break;
    case QEvent::MouseButtonRelease: CatchMouse(window, static_cast<QMouseEvent&>(event), kUp); break;
    case QEvent::MouseMove: CatchMouse(window, static_cast<QMouseEvent&>(event), kMove); break;
    case QEvent::MouseButtonDblClick: MarkDoubleClick(); break;
    case QEvent::TabletPress:
    case QEvent::TabletMove:
    case QEvent::TabletRelease:
      NoteTablet(static_cast<QTabletEvent&>(event));
      event.ignore();  // or no mouse event would follow
      return true;
    case QEvent::Wheel: CatchWheel(window, static_cast<QWheelEvent&>(event)); break;
    case QEvent::KeyPress:
    case QEvent::KeyRelease: CatchKey(window, static_cast<QKeyEvent&>(event)); break;
    case QEvent::ShortcutOverride: break;  // accepted, so that the key comes back as a press
    case QEvent::DragEnter:                // by another program, whose moves are no mouse events
      topLevelWithPointer_ = QWidget::find(window.winId());
      return false;
    case QEvent::Leave: waiting_.push_back({.pointerLeft = true}); return false;
    case QEvent::FocusOut:
      if (QGuiApplication::focusWindow()) return false;  // another of our own has the keyboard now
      keysDown_.clear();
      modifiers_ = {};
      return false;
    default: return false;
  }
  event.accept();
  return true;
}

void Gate::CatchMouse(QWindow& window, const QMouseEvent& event, MouseEvent::Action action) {
  pointer_ = PixelOf(event.globalPosition());
  rememberedButtons_ &= event.buttons();
  if (action == MouseEvent::Action::kDown) deadKey_ = 0;
  topLevelWithPointer_ = QWidget::find(window.winId());
  modifiers_ = ModifiersFromQt(event.modifiers());
  pen_ = tabletReading_ && tabletReading_->timestamp == event.timestamp() ? tabletReading_->pen : Pen{};
  const bool isMove = action == MouseEvent::Action::kMove;
  const MouseButton button = ButtonFromQt(isMove ? event.buttons() : event.button());
  if (!isMove && button == MouseButton::kNone) return;

  Hold(window,
       MouseEvent{.action = action,
                  .button = button,
                  .clicks = action == MouseEvent::Action::kDown ? 1 : 0,
                  .screenPoint = pointer_,
                  .modifiers = modifiers_,
                  .when = TimeOf(event),
                  .pen = pen_},
       new StoredPointerEvent(event));
}

// Mouse events with the same time stamp follow. Their own pressure is of no use: when the pen lifts at a new
// point, Qt makes up a move there at full pressure, which would end the stroke in a blot.
void Gate::NoteTablet(const QTabletEvent& event) {
  const bool isEraser = event.pointerType() == QPointingDevice::PointerType::Eraser;
  tabletReading_ = {event.timestamp(),
                    {.pressure = uint8_t(qRound(std::clamp(event.pressure(), 0.0, 1.0) * kFullPressure)),
                     .tip = isEraser ? PenTip::kEraser : PenTip::kPoint}};
}

// Qt tells of a double click right after its second press.
void Gate::MarkDoubleClick() {
  if (waiting_.empty() || !waiting_.back().event) return;
  auto* press = std::get_if<MouseEvent>(&*waiting_.back().event);
  if (press && press->action == MouseEvent::Action::kDown) press->clicks = 2;
}

void Gate::CatchWheel(QWindow& window, const QWheelEvent& event) {
  pointer_ = PixelOf(event.globalPosition());
  modifiers_ = ModifiersFromQt(event.modifiers());
  Hold(window,
       WheelEvent{.turn = FromQt(event.angleDelta()),
                  .screenPoint = pointer_,
                  .modifiers = modifiers_,
                  .when = TimeOf(event)},
       event.clone());
}

// A field joins an accent with its letter by itself. While its dialog is still opening, nobody else does.
QString Gate::JoinAccent(const QKeyEvent& press) {
  if (IsDeadKey(press.key())) deadKey_ = press.key();
  return press.text().isEmpty() ? QString() : WithAccent(press.text(), std::exchange(deadKey_, 0));
}

void Gate::CatchKey(QWindow& window, const QKeyEvent& event) {
  using enum KeyEvent::Action;
  const bool isPress = event.type() == QEvent::KeyPress;
  if (!isPress && event.isAutoRepeat()) return;

  const bool hasAlt = event.modifiers().testFlag(Qt::AltModifier);
  const Key key = KeyFromQt(hasAlt ? LatinQtKey(event.key(), event.nativeScanCode()) : event.key());
  // Desktops differ on whether a modifier key's own event has its flag.
  modifiers_ = ModifiersFromQt(event.modifiers());
  if (key == Key::kShift) modifiers_.shift = isPress;
  if (key == Key::kControl) modifiers_.control = isPress;
  if (key == Key::kAlt) modifiers_.alt = isPress;
  // Qt has no flag for the lock. X11 and Wayland agree on this bit, which tells the state before the event.
  constexpr quint32 kLockMask = 2;
  const bool wasLocked = (event.nativeModifiers() & kLockMask) != 0;
  if (isPress) capsLock_ = wasLocked != (key == Key::kCapsLock);

  const uint32_t code = event.nativeScanCode() != 0 ? event.nativeScanCode() : uint32_t(event.key());
  if (isPress) {
    keysDown_[code] = key;
  } else {
    keysDown_.erase(code);
  }

  // A key that is held during slow work must not go on working long after it is let go.
  if (event.isAutoRepeat() && std::ranges::any_of(waiting_, IsKeyRepeat)) return;

  const QString text = isPress ? JoinAccent(event) : event.text();
  const KeyEvent::Action pressAction = event.isAutoRepeat() ? kRepeat : kDown;
  Hold(window,
       KeyEvent{.action = isPress ? pressAction : kUp,
                .key = key,
                .text = hasAlt ? "" : TypedText(text),
                .modifiers = modifiers_,
                .screenPoint = pointer_,
                .when = TimeOf(event)},
       new QKeyEvent(Retyped(event, event.key(), text)));
}

void Gate::Hold(QWindow& window, InputEvent event, QEvent* original) {
  waiting_.push_back({.receiver = &window,
                      .topLevel = QWidget::find(window.winId()),
                      .event = std::move(event),
                      .original = std::shared_ptr<QEvent>(original)});
}

// The desktop stamps events with a clock of its own. The event that reached us fastest tells how the two
// clocks lie, so that input which waited while the program was busy keeps its true time.
Ticks Gate::TimeOf(const QInputEvent& event) {
  if (event.timestamp() == 0) return newestTime_ = TickCount();
  const auto now = std::chrono::duration_cast<milliseconds>(Now().time_since_epoch());
  const milliseconds stamp(event.timestamp());
  const milliseconds offset = now - stamp;
  if (!clockOffset_ || offset < *clockOffset_ || offset > *clockOffset_ + kLongestDelay)
    clockOffset_ = offset;
  newestTime_ = std::max<Ticks>(newestTime_, (stamp + *clockOffset_) / kTickLength);
  return newestTime_;
}

bool Gate::HandOn(const HeldInput& input) {
  if (!input.receiver) return false;
  const ScopedValue handingOn(handingOn_, true);
  if (input.event) modifiersHandedOn_ = std::visit([](const auto& e) { return e.modifiers; }, *input.event);

  if (const auto* key = input.As<KeyEvent>()) {
    const bool isMenuOpen = qobject_cast<const QMenu*>(QApplication::activePopupWidget());
    if (key->modifiers.alt || isMenuOpen) {
      QKeyEvent event = ForCaptions(static_cast<const QKeyEvent&>(*input.original), isMenuOpen);
      QCoreApplication::sendEvent(input.receiver, &event);
      return event.isAccepted();
    }
  }

  const auto* stored = dynamic_cast<const StoredPointerEvent*>(input.original.get());
  if (!stored) {
    // Not sendEvent, which marks an event as made by the program: such a wheel turn would never reach the
    // scroll area around a control. Keys need the mark, or Qt looks for no mnemonic.
    if (input.original->type() == QEvent::Wheel) {
      qApp->notify(input.receiver, input.original.get());
    } else {
      QCoreApplication::sendEvent(input.receiver, input.original.get());
    }
    return input.original->isAccepted();
  }

  QMouseEvent event(stored->type(), stored->local, stored->local, stored->global, stored->button,
                    stored->buttons, stored->modifiers);
  event.setTimestamp(stored->timestamp);
  if (const auto* mouse = input.As<MouseEvent>(); mouse && mouse->clicks == 2) {
    HandOnDoubleClick(*input.receiver, event);
  } else {
    QCoreApplication::sendEvent(input.receiver, &event);
  }
  return event.isAccepted();
}

// The window must see the press, or it loses the release; widgets must see only the double click.
void Gate::HandOnDoubleClick(QObject& window, QMouseEvent& press) {
  QMouseEvent doubleClick(QEvent::MouseButtonDblClick, press.position(), press.position(),
                          press.globalPosition(), press.button(), press.buttons(), press.modifiers());
  doubleClick.setTimestamp(press.timestamp());
  const QPointer<QObject> alive(&window);
  {
    const ScopedValue hiding(hidingPress_, true);
    QCoreApplication::sendEvent(&window, &press);
  }
  if (alive) QCoreApplication::sendEvent(&window, &doubleClick);
}

}  // namespace platform::qt
