/*
 * Ties a toolkit widget to its control. The widget holds geometry, font and enabled state, while
 * the control remembers whether it is meant to be shown. An event filter turns focus moves of the
 * user into `onFocus`, queued rather than called at once. The same helper takes the widget out of
 * a dying parent, before Qt deletes that parent's children.
 */
#include "platform/controls/control.h"

#include <QFocusEvent>
#include <QTextDocument>
#include <QVariant>
#include <QWidget>

#include "platform/qt/bridge.h"
#include "platform/qt/qt_font.h"
#include "platform/qt/qt_text.h"

namespace platform {
namespace {

constexpr char kControlProperty[] = "control";

// TakeFocus passes OtherFocusReason, which is not among these, so the program's own focus moves
// stay silent.
bool IsUsersMove(Qt::FocusReason reason) {
  return reason == Qt::MouseFocusReason || reason == Qt::TabFocusReason || reason == Qt::BacktabFocusReason ||
         reason == Qt::ShortcutFocusReason;
}

}  // namespace

// Tells the control when the focus arrives, and saves its widget from a window that is being destroyed.
class Control::Watcher : public QObject {
public:
  explicit Watcher(Control& control) : control_(control) { control.widget_->installEventFilter(this); }

  void WatchParent(QWidget* parent) {
    disconnect(parentGoes_);
    if (parent)
      parentGoes_ = connect(parent, &QObject::destroyed, this, [this] { control_.SetWindow(nullptr); });
  }

  bool eventFilter(QObject*, QEvent* event) override {
    if (event->type() == QEvent::FocusIn && IsUsersMove(static_cast<QFocusEvent*>(event)->reason())) {
      control_.Notify(control_.onFocus);
    }
    return false;
  }

private:
  Control& control_;
  QMetaObject::Connection parentGoes_;
};

// The watcher installs itself on `widget_`, so the widget has to be initialised first.
Control::Control(std::unique_ptr<QWidget> widget)
    : widget_(std::move(widget)), watcher_(std::make_unique<Watcher>(*this)) {
  widget_->setProperty(kControlProperty, QVariant::fromValue<void*>(this));
}

Control::~Control() {
  widget_->blockSignals(true);  // the handlers are gone already
}

// Null for a widget that carries no such property.
Control* Control::Of(const QWidget* widget) {
  return static_cast<Control*>(widget->property(kControlProperty).value<void*>());
}

void Control::SetWindow(Window* window) {
  QWidget* parent = window ? qt::WidgetOf(*window) : nullptr;
  if (parent == widget_->parentWidget()) return;
  // Qt moves a widget to (0, 0) and hides it when its parent changes, so the bounds are put back
  // here and the visibility by SetShown below.
  const QRect bounds = widget_->geometry();
  widget_->setParent(parent);
  widget_->setGeometry(bounds);
  watcher_->WatchParent(parent);
  SetShown(shown_);
}

void Control::SetBounds(const LongRect& bounds) {
  widget_->setGeometry(bounds.left, bounds.top, bounds.Width(), bounds.Height());
}

LongRect Control::Bounds() const {
  return LongRect::At({widget_->y(), widget_->x()}, {widget_->height(), widget_->width()});
}

void Control::SetShown(bool shown) {
  shown_ = shown;
  // Without a parent, a visible widget would become a desktop window of its own.
  widget_->setVisible(shown && widget_->parentWidget());
}

void Control::SetEnabled(bool enabled) {
  widget_->setEnabled(enabled);
}

bool Control::IsEnabled() const {
  // Asks for the control's own setting; isEnabled() would also be false under a disabled parent.
  return !widget_->testAttribute(Qt::WA_ForceDisabled);
}

void Control::SetFont(const FontSpec& font) {
  widget_->setFont(ToQFont(font));
}

void Control::SetHeading(std::string_view heading) {
  heading_ = heading;
  Describe();
}

void Control::SetToolTip(std::string_view text) {
  toolTip_ = text;
  Describe();
  widget_->setToolTip(text.empty() ? QString()
                                   : Qt::convertFromPlainText(ToQString(text), Qt::WhiteSpaceNormal));
}

// Qt would read out the tip with its markup.
void Control::Describe() {
  const char* between = heading_.empty() || toolTip_.empty() ? "" : ". ";
  widget_->setAccessibleDescription(ToQString(heading_ + between + toolTip_));
}

void Control::TakeFocus() {
  widget_->setFocus(Qt::OtherFocusReason);
}

bool Control::HasFocus() const {
  return widget_->window()->focusWidget() == widget_.get();
}

void Control::PostWhileAlive(std::function<void()> action) {
  qt::PostNotice(widget_.get(), std::move(action));
}

}  // namespace platform
