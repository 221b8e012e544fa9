/*
 * Finds what could be clicked at the moment, with a name and a place on the screen for each thing.
 * ListReachable starts from the front widget, sorts it and its descendants by kind through
 * AddWidget, and then adds the windows inside it with the parts that they name. ListMenuPaths
 * works apart from that: it reads the menu data instead of the widgets. The results are plain
 * copies of names and places, so they go stale as soon as the program changes.
 */
#include "platform/testing/monkey/reachable.h"

#include <algorithm>
#include <iterator>

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QAbstractSlider>
#include <QComboBox>
#include <QLineEdit>
#include <QMenu>
#include <QPlainTextEdit>

#include "platform/frame.h"
#include "platform/qt/bridge.h"
#include "platform/qt/qt_geometry.h"
#include "platform/qt/windows/frame_peer.h"
#include "platform/qt/windows/inner_border.h"
#include "platform/testing/finder.h"
#include "platform/window.h"

namespace platform {
namespace {

using Kind = Reachable::Kind;

// Lists can be long, and their first rows are as good as the others.
constexpr int kMostRows = 40;

LongRect OnScreen(const QWidget& widget, const QRect& area) {
  return FromQt(QRect(widget.mapToGlobal(area.topLeft()), area.size()));
}

void AddRows(QAbstractItemView& list, std::vector<Reachable>& found) {
  const QWidget& viewport = *list.viewport();
  // Asks only for the top level and the first column.
  const int rows = std::min(list.model()->rowCount(list.rootIndex()), kMostRows);
  for (int row = 0; row < rows; ++row) {
    const QModelIndex index = list.model()->index(row, 0, list.rootIndex());
    // visualRect is relative to the viewport, not to the list. Cutting it to the viewport drops
    // rows that are scrolled away and keeps the middle of a half hidden one in sight.
    const QRect seen = list.visualRect(index) & viewport.rect();
    if (!seen.isEmpty())
      found.push_back({Kind::kRow, index.data().toString().toStdString(), OnScreen(viewport, seen)});
  }
}

void AddWidget(QWidget& widget, std::vector<Reachable>& found) {
  const LongRect area = OnScreen(widget, widget.rect());
  // The first type that fits decides, and a widget of none of these types adds nothing. Buttons
  // that show only a picture go by their accessible name.
  if (const auto* button = qobject_cast<const QAbstractButton*>(&widget)) {
    const QString name = button->text().isEmpty() ? button->accessibleName() : button->text();
    // A square at the left end stands for the button: one 200 wide and 20 high gives 20 by 20,
    // with its middle at 10. That way a click meets the mark of a check box, however wide the
    // widget is stretched.
    const int handle = std::min(button->width(), button->height());
    found.push_back({Kind::kButton, name.toStdString(), OnScreen(widget, {0, 0, handle, button->height()})});
  } else if (auto* list = qobject_cast<QAbstractItemView*>(&widget)) {
    AddRows(*list, found);
  } else if (const auto* dropDown = qobject_cast<const QComboBox*>(&widget)) {
    found.push_back({Kind::kDropDown, dropDown->currentText().toStdString(), area});
  } else if (qobject_cast<const QLineEdit*>(&widget) || qobject_cast<const QPlainTextEdit*>(&widget)) {
    found.push_back({Kind::kField, widget.accessibleName().toStdString(), area});
  } else if (qobject_cast<const QAbstractSlider*>(&widget)) {
    // Scroll bars are QAbstractSliders too, and so are listed here.
    found.push_back({Kind::kSlider, widget.accessibleName().toStdString(), area});
  } else if (const auto* border = dynamic_cast<const qt::InnerBorder*>(&widget)) {
    const Window* window = qt::WindowOf(&widget);
    found.push_back({Kind::kBorder, window ? window->Title() : "", area});
    using Button = qt::InnerBorder::Button;
    for (const auto& [button, name] :
         {std::pair(Button::kMinimize, "minimise"), {Button::kMaximize, "maximise"}}) {
      // A border without this button gives an empty place.
      if (const QRect place = border->ButtonRect(button); !place.isEmpty())
        found.push_back({Kind::kButton, name, OnScreen(widget, place)});
    }
  } else if (const auto* menu = qobject_cast<const QMenu*>(&widget)) {
    for (QAction* item : menu->actions()) {
      if (item->isEnabled() && !item->isSeparator() && item->isVisible())
        found.push_back(
            {Kind::kMenuItem, item->text().toStdString(), OnScreen(widget, menu->actionGeometry(item))});
    }
  }
}

void AddPaths(const Menu& menu, const std::vector<std::string>& way,
              std::vector<std::vector<std::string>>& paths) {
  for (const MenuItem& item : menu.items) {
    // A disabled item hides all that is below it.
    if (item.isSeparator || !item.enabled || item.text.empty()) continue;
    // A copy, so that each sibling starts from the same way. An item with a submenu is no path
    // itself: item B with a submenu holding C, in menu A, gives only A, B, C.
    std::vector<std::string> path = way;
    path.push_back(item.text);
    if (item.submenu) {
      AddPaths(*item.submenu, path, paths);
    } else {
      paths.push_back(path);
    }
  }
}

}  // namespace

std::vector<Reachable> ListReachable() {
  std::vector<Reachable> found;
  QWidget* front = finder::FrontWidget();
  if (!front) return found;
  // findChildren goes through all levels but leaves out the widget it is called on. The front one
  // is added, for it may itself be the open menu.
  for (QWidget* widget : front->findChildren<QWidget*>() + QWidgetList{front}) {
    if (widget->isVisible() && widget->isEnabled()) AddWidget(*widget, found);
  }
  for (const Window* window : finder::WindowsIn(*front)) {
    if (!window->IsEnabled()) continue;
    // The whole content is listed besides its parts, so that places without a name can be reached
    // as well.
    found.push_back({Kind::kContent, window->Title(), LongRect::At(window->ToScreen({}), window->Size())});
    std::ranges::move(ListPartsOf(*window), std::back_inserter(found));
  }
  return found;
}

std::vector<Reachable> ListPartsOf(const Window& window) {
  std::vector<Reachable> found;
  for (const NamedPart& part : window.NamedParts()) {
    // Texts are named but are left out here. The bounds count from the window's origin, which is
    // added to bring them to the screen.
    if (part.enabled && part.role != NamedPart::Role::kText)
      found.push_back({Kind::kPart, part.name, part.bounds + window.ToScreen({})});
  }
  return found;
}

std::vector<std::vector<std::string>> ListMenuPaths() {
  std::vector<std::vector<std::string>> paths;
  if (!Frame::Current()) return paths;
  // Comes first, so that what is enabled fits the present state.
  Frame::Current()->Peer().RefreshMenus();
  for (const TWeakRef<Menu>& menu : Frame::Current()->Peer().Menus().Menus()) {
    // The reference is weak and may be empty by now. Paths of one menu stay together, on which
    // ChooseFromMenuBar relies.
    if (menu && menu->enabled) AddPaths(*menu, {menu->title}, paths);
  }
  return paths;
}

}  // namespace platform
