#include "platform/testing/finder.h"

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QApplication>
#include <QComboBox>
#include <QLabel>
#include <QMenu>
#include <QRegularExpression>

#include "platform/frame.h"
#include "platform/qt/qt_text.h"
#include "platform/qt/windows/desktop_peer.h"
#include "platform/qt/windows/frame_peer.h"

namespace platform::finder {
namespace {

QString Bare(QString text) {
  static const QRegularExpression decoration(QStringLiteral("&|(\\.\\.\\.|…|:)?(\t.*)?$"));
  return text.remove(decoration);
}

bool IsNamed(const QString& text, const std::string& name) {
  return Bare(text) == Bare(ToQString(name));
}

bool IsUsable(const QWidget& widget) {
  return widget.isVisible() && widget.isEnabled();
}

QPoint MiddleOf(const QWidget& widget) {
  return widget.mapToGlobal(widget.rect().center());
}

// A check box or radio button may be wider than the part of it that takes clicks.
QPoint HandleOf(const QAbstractButton& button) {
  return button.mapToGlobal(QPoint(std::min(button.width(), button.height()) / 2, button.height() / 2));
}

std::optional<QPoint> FindRow(QAbstractItemView& list, const std::string& name) {
  for (int row = 0; row < list.model()->rowCount(list.rootIndex()); ++row) {
    const QModelIndex index = list.model()->index(row, 0, list.rootIndex());
    if (!IsNamed(index.data().toString(), name)) continue;
    list.scrollTo(index);
    return list.viewport()->mapToGlobal((list.visualRect(index) & list.viewport()->rect()).center());
  }
  return std::nullopt;
}

std::optional<QPoint> FindAfter(const QLabel& label) {
  const auto siblings = label.parentWidget()->findChildren<QWidget*>(Qt::FindDirectChildrenOnly);
  for (const QWidget* next : siblings.mid(siblings.indexOf(&label) + 1)) {
    if (IsUsable(*next) && next->focusPolicy() != Qt::NoFocus) return MiddleOf(*next);
  }
  return std::nullopt;
}

}  // namespace

QWidget* TopDialog() {
  const auto& dialogs = qt::DesktopPeer::Shown();
  return dialogs.empty() ? nullptr : &dialogs.back()->OuterWidget();
}

QWidget* FrontWidget() {
  if (QWidget* popup = QApplication::activePopupWidget()) return popup;
  if (QWidget* dialog = TopDialog()) return dialog;
  return Frame::Current() && Frame::Current()->IsShown() ? &Frame::Current()->Peer() : nullptr;
}

QMenu* OpenMenu() {
  return qobject_cast<QMenu*>(QApplication::activePopupWidget());
}

std::optional<QPoint> FindControl(const std::string& name) {
  const QWidget* front = FrontWidget();
  if (!front) return std::nullopt;
  for (const auto* button : front->findChildren<QAbstractButton*>()) {
    if (IsUsable(*button) && IsNamed(button->text(), name)) return HandleOf(*button);
  }
  for (auto* list : front->findChildren<QAbstractItemView*>()) {
    if (const auto row = IsUsable(*list) ? FindRow(*list, name) : std::nullopt) return row;
  }
  for (const auto* dropDown : front->findChildren<QComboBox*>()) {
    if (IsUsable(*dropDown) && IsNamed(dropDown->currentText(), name)) return MiddleOf(*dropDown);
  }
  for (const auto* label : front->findChildren<QLabel*>()) {
    if (label->isVisible() && IsNamed(label->text(), name)) return FindAfter(*label);
  }
  return std::nullopt;
}

QAction* FindMenuItem(const std::string& name) {
  const QWidget* menu = OpenMenu();
  if (!menu && Frame::Current()) menu = &Frame::Current()->Peer().Menus();
  if (!menu || !menu->isVisible()) return nullptr;
  for (QAction* item : menu->actions()) {
    // A title's flag is stale until the press on it refreshes the menus.
    if ((item->isEnabled() || !OpenMenu()) && IsNamed(item->text(), name)) return item;
  }
  return nullptr;
}

QPoint CenterOf(QAction& menuItem) {
  if (const QMenu* menu = OpenMenu()) return menu->mapToGlobal(menu->actionGeometry(&menuItem).center());
  const QMenuBar& bar = Frame::Current()->Peer().Menus();
  return bar.mapToGlobal(bar.actionGeometry(&menuItem).center());
}

}  // namespace platform::finder
