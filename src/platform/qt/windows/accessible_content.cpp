/*
 * Answers a screen reader's questions about the program's windows. MakeAccessible picks an
 * interface by widget: a window's content, a slider or a plain widget. The content lists its
 * controls first and then its named parts, each an AccessiblePart that knows its place in the
 * shared PartList, which tries to read the parts afresh at each question. A press goes back as
 * mouse events sent to the desktop's window. Controls are named under a flag, since naming can
 * lead back here.
 */
#include "platform/qt/windows/accessible_content.h"

#include <algorithm>
#include <tuple>
#include <vector>

#include <QAccessibleWidget>
#include <QCoreApplication>
#include <QMouseEvent>
#include <QWidget>
#include <QWindow>

#include "core/failure.h"
#include "core/scope_guard.h"
#include "platform/controls/slider.h"
#include "platform/qt/bridge.h"
#include "platform/qt/input/control_input.h"
#include "platform/qt/input/loop.h"
#include "platform/qt/qt_geometry.h"
#include "platform/qt/qt_text.h"
#include "platform/window.h"

namespace platform::qt {
namespace {

QAccessible::Role ToQtRole(NamedPart::Role role) {
  using enum NamedPart::Role;
  switch (role) {
    case kButton: return QAccessible::Button;
    case kCheckBox: return QAccessible::CheckBox;
    case kRadioButton: return QAccessible::RadioButton;
    case kListItem: return QAccessible::ListItem;
    case kTab: return QAccessible::PageTab;
    case kPicture: return QAccessible::Graphic;
    case kText: break;
  }
  return QAccessible::StaticText;
}

// The parts of a window. A reader may ask in the middle of the program's work: then it gets the last answer.
class PartList {
public:
  explicit PartList(Window& window) : window_(&window) {}

  // The list is replaced only after NamedParts has returned; until then the former one stays,
  // unless the window is gone. The reference is to the member itself, so a later Read may change
  // what it shows.
  const std::vector<NamedPart>& Read() {
    if (!window_) parts_.clear();
    std::ignore = Protect([this] {
      if (window_) RunIfLoopRests([this] { parts_ = window_->NamedParts(); });
    });
    return parts_;
  }

private:
  TWeakRef<Window> window_;
  std::vector<NamedPart> parts_;
};

// Stands for whichever part has its place in the list.
class AccessiblePart : public QAccessibleInterface, public QAccessibleActionInterface {
public:
  AccessiblePart(QWidget& content, PartList& parts, size_t index)
      : content_(content), parts_(parts), index_(index) {}

  // The interface stays when the list shrinks: place 4 is invalid while there are 3 parts, and
  // valid again once there are 5.
  bool isValid() const override { return index_ < parts_.Read().size(); }
  QObject* object() const override { return nullptr; }
  QWindow* window() const override { return content_.window()->windowHandle(); }
  QAccessibleInterface* parent() const override { return QAccessible::queryAccessibleInterface(&content_); }
  int childCount() const override { return 0; }
  QAccessibleInterface* child(int) const override { return nullptr; }
  QAccessibleInterface* childAt(int, int) const override { return nullptr; }
  int indexOfChild(const QAccessibleInterface*) const override { return -1; }
  void setText(QAccessible::Text, const QString&) override {}

  QAccessible::Role role() const override { return ToQtRole(Described().role); }
  QRect rect() const override {
    return ToQRect(Described().bounds).translated(content_.mapToGlobal(QPoint()));
  }

  QString text(QAccessible::Text kind) const override {
    if (kind == QAccessible::Name) return ToQString(Described().name);
    return kind == QAccessible::Value || kind == QAccessible::Description ? ToQString(Described().value)
                                                                          : QString();
  }

  // A part's one flag, checked, becomes selected for list items and tabs, and checked for the
  // others. A tab with checked true and enabled false comes out selected and not disabled; a
  // button with checked true becomes checkable as well.
  QAccessible::State state() const override {
    const QAccessible::Role kind = role();
    const NamedPart part = Described();
    QAccessible::State state;
    state.invisible = !content_.isVisible();
    state.selectable = kind == QAccessible::ListItem || kind == QAccessible::PageTab;
    state.selected = part.checked && state.selectable;
    // The chosen tab only has nothing more to do, and a title never had.
    state.disabled = !part.enabled && !state.selected && kind != QAccessible::StaticText;
    state.checked = part.checked && !state.selectable;
    state.checkable = state.checked || kind == QAccessible::CheckBox || kind == QAccessible::RadioButton;
    return state;
  }

  void* interface_cast(QAccessible::InterfaceType type) override {
    return type == QAccessible::ActionInterface ? static_cast<QAccessibleActionInterface*>(this) : nullptr;
  }

  QStringList actionNames() const override {
    // Goes by the part's own flag and not by the state: a chosen tab that is not enabled is not
    // told as disabled, yet offers nothing to press.
    return Described().enabled && role() != QAccessible::StaticText ? QStringList{pressAction()}
                                                                    : QStringList{};
  }
  QStringList keyBindingsForAction(const QString&) const override { return {}; }

  // The gate takes this click like any other.
  void doAction(const QString& name) override {
    // The list may have changed since the reader asked for the names, and a widget has no QWindow
    // before its native window is made.
    if (!actionNames().contains(name) || !window()) return;
    // Taken once, so that the release falls where the press did even if the press moves the part.
    const QPointF middle = rect().center();
    for (const QEvent::Type type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
      QMouseEvent event(type, window()->mapFromGlobal(middle), middle, Qt::LeftButton,
                        type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton, Qt::NoModifier);
      QCoreApplication::sendEvent(window(), &event);
    }
  }

private:
  // Answers a copy, which stays whole when a later Read replaces the list. Past the end it is a
  // disabled part, so the callers need not check the place.
  NamedPart Described() const {
    const std::vector<NamedPart>& parts = parts_.Read();
    return index_ < parts.size() ? parts[index_] : NamedPart{.enabled = false};
  }

  QWidget& content_;
  PartList& parts_;
  size_t index_;
};

// Qt tells the reader of each name at once, which may come back here.
void NameControlsOnce(const QWidget& windowContent) {
  static bool isNaming = false;
  if (isNaming) return;
  const ScopedValue naming(isNaming, true);
  NameControls(windowContent);
}

// Not while the interface of one of them is being made, for telling of its name would make another.
void NameControlsSoon(QWidget& windowContent) {
  if (!QAccessible::isActive()) return;
  // The content is also the receiver, so Qt drops the waiting call if that widget is deleted
  // first.
  QMetaObject::invokeMethod(
      &windowContent, [&windowContent] { NameControlsOnce(windowContent); }, Qt::QueuedConnection);
}

// Perhaps a window of the desktop. Qt asks for it before the widget knows.
class AccessibleFrame : public QAccessibleWidget {
public:
  using QAccessibleWidget::QAccessibleWidget;

  // Worked out at each question, since the widget may become a window after this was made.
  QAccessible::Role role() const override {
    if (!widget()->isWindow()) return QAccessibleWidget::role();
    return widget()->windowType() == Qt::Dialog ? QAccessible::Dialog : QAccessible::Window;
  }
};

// The slider is held weakly: once it is gone the values read as 0 and setting one does nothing.
class AccessibleSlider : public QAccessibleWidget, public QAccessibleValueInterface {
public:
  AccessibleSlider(QWidget& widget, Slider& slider)
      : QAccessibleWidget(&widget, QAccessible::Slider), slider_(&slider) {}

  void* interface_cast(QAccessible::InterfaceType type) override {
    return type == QAccessible::ValueInterface ? static_cast<QAccessibleValueInterface*>(this)
                                               : QAccessibleWidget::interface_cast(type);
  }

  QVariant currentValue() const override { return slider_ ? slider_->Value(slider_->ThumbTaken()) : 0; }
  void setCurrentValue(const QVariant& value) override {
    if (slider_ && slider_->IsEnabled()) slider_->MoveTaken(value.toInt());
  }
  QVariant minimumValue() const override { return slider_ ? slider_->Scale().minimum : 0; }
  QVariant maximumValue() const override { return slider_ ? slider_->Scale().maximum : 0; }
  QVariant minimumStepSize() const override { return 1; }

private:
  TWeakRef<Slider> slider_;
};

// Its children are the controls, and then the parts.
class AccessibleContent : public QAccessibleWidget {
public:
  explicit AccessibleContent(Window& window) : QAccessibleWidget(WidgetOf(window)), parts_(window) {}
  // The parts hold a reference to parts_, so they must go here, before the members are destroyed.
  ~AccessibleContent() override {
    for (const QAccessible::Id id : partIds_) QAccessible::deleteAccessibleInterface(id);
  }

  // Its tip is that of the part under the mouse.
  QString text(QAccessible::Text kind) const override {
    return kind == QAccessible::Description ? QString() : QAccessibleWidget::text(kind);
  }

  int childCount() const override { return QAccessibleWidget::childCount() + int(parts_.Read().size()); }

  QAccessibleInterface* child(int index) const override {
    NameControlsOnce(*widget());
    const int controls = QAccessibleWidget::childCount();
    if (index < controls) return QAccessibleWidget::child(index);
    if (index >= childCount()) return nullptr;
    // Makes the missing places in order, so that partIds_[n] stands for part n. With 3 controls
    // and no part made yet, index 5 makes places 0, 1 and 2 and answers the last. Ids are kept
    // when the list shrinks; the test above turns away what lies past its present end.
    while (std::ssize(partIds_) <= index - controls) {
      partIds_.push_back(
          QAccessible::registerAccessibleInterface(new AccessiblePart(*widget(), parts_, partIds_.size())));
    }
    return QAccessible::accessibleInterface(partIds_[size_t(index - controls)]);
  }

  int indexOfChild(const QAccessibleInterface* child) const override {
    // The controls are counted anew for the answer, as their number can change: with 3 of them,
    // partIds_[1] is child 4. What is not among the parts is left to the base class.
    const auto found = std::ranges::find(partIds_, child, QAccessible::accessibleInterface);
    if (found == partIds_.end()) return QAccessibleWidget::indexOfChild(child);
    return QAccessibleWidget::childCount() + int(found - partIds_.begin());
  }

private:
  // Both are mutable because Qt asks through const methods, while reading refreshes the list and
  // child adds ids.
  mutable PartList parts_;
  mutable std::vector<QAccessible::Id> partIds_;
};

// Null for what Qt knows by itself.
QAccessibleInterface* MakeAccessible(const QString&, QObject* object) {
  auto* widget = qobject_cast<QWidget*>(object);
  Window* window = WindowOf(widget);
  if (window && WidgetOf(*window) == widget) return new AccessibleContent(*window);
  if (!widget) return nullptr;
  Control* control = ControlOf(*widget);
  // A subclass without Q_OBJECT, such as DialogWidget, also reports the name QWidget and so counts
  // as plain.
  const bool isPlain = qstrcmp(widget->metaObject()->className(), "QWidget") == 0;
  if (!control) return isPlain ? new AccessibleFrame(widget) : nullptr;
  if (widget->parentWidget()) NameControlsSoon(*widget->parentWidget());
  auto* slider = dynamic_cast<Slider*>(control);
  return slider ? new AccessibleSlider(*widget, *slider) : nullptr;
}

}  // namespace

void InstallAccessibleContent() {
  QAccessible::installFactory(MakeAccessible);
}

}  // namespace platform::qt
