/*
 * Turns a name from the script into an item with its state and, outside the menu bar's tree, a way
 * to compute its point on the screen. A search for a control starts at the front widget and
 * collects matches from two sources, Qt widgets and the named parts that windows report. Fields
 * known by a label and parts that are text are kept apart as a second choice. The matches are then
 * reduced to one, to nothing or to an exception. Items refer to live widgets, so they should be
 * used at once and not stored.
 */
#include "platform/testing/finder.h"

#include <span>

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QApplication>
#include <QComboBox>
#include <QLabel>
#include <QMenu>
#include <QRegularExpression>

#include "platform/frame.h"
#include "platform/qt/bridge.h"
#include "platform/qt/qt_geometry.h"
#include "platform/qt/qt_text.h"
#include "platform/qt/windows/desktop_peer.h"
#include "platform/qt/windows/frame_peer.h"

namespace platform::finder {
namespace {

// Drops each "&", and at the end an ellipsis or colon and whatever follows a tab: "&Save
// As...\tCtrl+S" becomes "Save As". Both sides of a comparison pass through here, so the script
// may write a name with or without these.
QString Bare(QString text) {
  static const QRegularExpression decoration(QStringLiteral("&|(\\.\\.\\.|…|:)?(\t.*)?$"));
  return text.remove(decoration);
}

bool IsNamed(const QString& text, const std::string& name) {
  return Bare(text) == Bare(ToQString(name));
}

bool IsNamed(const std::string& text, const std::string& name) {
  return IsNamed(ToQString(text), name);
}

QPoint MiddleOf(const QWidget& widget) {
  return widget.mapToGlobal(widget.rect().center());
}

// A check box or radio button may be wider than the part of it that takes clicks.
QPoint HandleOf(const QAbstractButton& button) {
  // For a button 200 wide and 20 high this is the point (10, 10), near its left end.
  return button.mapToGlobal(QPoint(std::min(button.width(), button.height()) / 2, button.height() / 2));
}

using Items = std::vector<Item>;

Item ItemOf(const QWidget& widget) {
  return {.enabled = widget.isEnabled(), .reach = [&widget] { return MiddleOf(widget); }};
}

// The rows are those directly under the list's root, and a selected row counts as checked. The
// index is not a persistent one, so the item is good only until the model changes.
void AddRows(QAbstractItemView& list, const std::string& name, Items& items) {
  for (int row = 0; row < list.model()->rowCount(list.rootIndex()); ++row) {
    const QModelIndex index = list.model()->index(row, 0, list.rootIndex());
    if (!IsNamed(index.data().toString(), name)) continue;
    items.push_back({list.isEnabled(), list.selectionModel()->isSelected(index), [&list, index] {
                       list.scrollTo(index);
                       const QWidget& viewport = *list.viewport();
                       // A row can be wider than the viewport or partly hidden; the middle of the
                       // visible piece can still be clicked.
                       return viewport.mapToGlobal((list.visualRect(index) & viewport.rect()).center());
                     }});
  }
}

void AddControl(QWidget& widget, const std::string& name, Items& items) {
  if (widget.testAttribute(Qt::WA_TransparentForMouseEvents)) return;  // it only gives a part the keyboard
  if (const auto* button = qobject_cast<QAbstractButton*>(&widget)) {
    // A button without text, such as one with only an icon, goes by its accessible name.
    if (!IsNamed(button->text().isEmpty() ? button->accessibleName() : button->text(), name)) return;
    items.push_back({button->isEnabled(), button->isChecked(), [button] { return HandleOf(*button); }});
  } else if (auto* list = qobject_cast<QAbstractItemView*>(&widget)) {
    AddRows(*list, name, items);
  } else if (const auto* dropDown = qobject_cast<QComboBox*>(&widget)) {
    if (IsNamed(dropDown->currentText(), name)) items.push_back(ItemOf(widget));
  } else if (const auto* menu = qobject_cast<QMenu*>(&widget)) {
    for (QAction* item : menu->actions()) {
      if (!IsNamed(item->text(), name)) continue;
      // The point is worked out when it is asked for, and the menu must still be open then.
      items.push_back({item->isEnabled(), item->isChecked(), [item] { return CenterOf(*item); }});
    }
  }
}

// Finds the field that a label names: for "Width:" followed by an entry field, "Width" gives the
// field. Only the first visible sibling after the label that takes the focus is considered; if
// that is a button, the label names nothing.
void AddFieldAfter(const QWidget& widget, const std::string& name, Items& items) {
  const auto* label = qobject_cast<const QLabel*>(&widget);
  if (!label || !IsNamed(label->text(), name)) return;
  const auto siblings = label->parentWidget()->findChildren<QWidget*>(Qt::FindDirectChildrenOnly);
  for (const QWidget* next : siblings.mid(siblings.indexOf(label) + 1)) {
    if (!next->isVisible() || next->focusPolicy() == Qt::NoFocus) continue;
    // A button has a name of its own.
    if (!qobject_cast<const QAbstractButton*>(next)) items.push_back(ItemOf(*next));
    return;
  }
}

enum class Parts { kToUse, kToRead };

void AddParts(const Window& window, const std::string& name, Parts wanted, Items& items) {
  for (const NamedPart& part : window.NamedParts()) {
    if (!IsNamed(part.name, name) || (part.role == NamedPart::Role::kText) != (wanted == Parts::kToRead))
      continue;
    // Unlike a widget's point, this one is fixed now and does not follow a window that moves or
    // scrolls later.
    const QPoint middle = ToQRect(part.bounds + window.ToScreen({})).center();
    items.push_back({part.enabled && window.IsEnabled(), part.checked, [middle] { return middle; }});
  }
}

bool HasTitle(const Window* window, const std::string& title) {
  return title.empty() || (window && window->Title() == title);
}

std::optional<Item> OnlyOneOf(Items items, Among among) {
  // Disabled items go before the count: of two matches with one disabled, kEnabled returns the
  // other, while kAll throws with a count of 2.
  if (among == Among::kEnabled) std::erase_if(items, [](const Item& item) { return !item.enabled; });
  if (items.size() > 1) throw Ambiguity{items.size()};
  return items.empty() ? std::nullopt : std::optional(items.front());
}

// An item is enabled only if everything above it on the path is too. The path must not be empty
// here, so a caller names at least one item below the menu's title.
std::optional<Item> FindInMenu(const Menu& menu, bool reachable, std::span<const std::string> path) {
  for (const MenuItem& item : menu.items) {
    if (!IsNamed(item.text, path.front())) continue;
    if (path.size() == 1) return Item{reachable && item.enabled, item.checked};
    if (item.submenu) return FindInMenu(*item.submenu, reachable && item.enabled, path.subspan(1));
  }
  return std::nullopt;
}

}  // namespace

QWidget* TopDialog() {
  const auto& dialogs = qt::DesktopPeer::Shown();
  return dialogs.empty() ? nullptr : &dialogs.back()->OuterWidget();
}

Window* TopAlert() {
  Window* window = qt::WindowOf(TopDialog());
  // The file chooser blocks as an alert does, but it alone can be resized.
  return window && window->Kind() == WindowKind::kAlert && !window->Peer().Style().resizable ? window
                                                                                             : nullptr;
}

QWidget* FrontWidget() {
  // A popup comes before a dialog, because it can be open on top of one.
  if (QWidget* popup = QApplication::activePopupWidget()) return popup;
  if (QWidget* dialog = TopDialog()) return dialog;
  return Frame::Current() && Frame::Current()->IsShown() ? &Frame::Current()->Peer() : nullptr;
}

QMenu* OpenMenu() {
  return qobject_cast<QMenu*>(QApplication::activePopupWidget());
}

std::vector<Window*> WindowsIn(const QWidget& topLevel) {
  std::vector<Window*> windows = ShownWindows();
  std::erase_if(windows, [&](const Window* window) {
    const QWidget& content = *qt::WidgetOf(*window);
    return content.window() != &topLevel || !content.isVisible();
  });
  return windows;
}

std::optional<Item> FindControl(const std::string& name, Among among, const std::string& windowTitle) {
  QWidget* front = FrontWidget();
  if (!front) return std::nullopt;
  Items controls;
  Items labelled;  // these count only where no control has the name itself
  // findChildren leaves out the widget it starts from, but an open menu is itself the front widget
  // and has to be examined.
  for (QWidget* widget : front->findChildren<QWidget*>() + QWidgetList{front}) {
    if (!widget->isVisible() || !HasTitle(qt::WindowOf(widget), windowTitle)) continue;
    AddControl(*widget, name, controls);
    AddFieldAfter(*widget, name, labelled);
  }
  for (const Window* window : WindowsIn(*front)) {
    if (!HasTitle(window, windowTitle)) continue;
    AddParts(*window, name, Parts::kToUse, controls);
    // Text is added only while no labelled field, and no text of an earlier window, has matched.
    if (labelled.empty()) AddParts(*window, name, Parts::kToRead, labelled);
  }
  // The choice falls before disabled items are dropped, so a disabled control with the name still
  // hides a labelled field that is enabled.
  return OnlyOneOf(controls.empty() ? labelled : controls, among);
}

std::optional<Item> FindInMenuBar(const std::vector<std::string>& path) {
  if (!Frame::Current()) return std::nullopt;
  // Brings the menus up to date first, since the enabled and checked flags are read from them
  // without opening anything.
  Frame::Current()->Peer().RefreshMenus();
  for (const TWeakRef<Menu>& menu : Frame::Current()->Peer().Menus().Menus()) {
    if (menu && IsNamed(menu->title, path.front()))
      return FindInMenu(*menu, menu->enabled, std::span(path).subspan(1));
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

// The item must belong to the open menu or, if none is open, to the bar of the current frame,
// which must then exist.
QPoint CenterOf(QAction& menuItem) {
  if (const QMenu* menu = OpenMenu()) return menu->mapToGlobal(menu->actionGeometry(&menuItem).center());
  const QMenuBar& bar = Frame::Current()->Peer().Menus();
  return bar.mapToGlobal(bar.actionGeometry(&menuItem).center());
}

}  // namespace platform::finder
