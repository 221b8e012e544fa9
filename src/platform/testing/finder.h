#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include <QPoint>

class QAction;
class QMenu;
class QWidget;

namespace platform {
class Window;
}

// How the script finds what a step names. Points are on the screen.
namespace platform::finder {

// The top dialog or alert, or null.
QWidget* TopDialog();
// The same if it is an alert.
Window* TopAlert();
// The open menu or list, else the top dialog, else the frame; null if nothing is shown.
QWidget* FrontWidget();
// Null if none is open.
QMenu* OpenMenu();
std::vector<Window*> WindowsIn(const QWidget& topLevel);

struct Item {
  bool enabled = true;
  bool checked = false;
  std::function<QPoint()> reach;  // scrolls to it if need be; empty for the item of a menu
};

// Thrown when a name fits several.
struct Ambiguity {
  size_t count;
};

enum class Among { kEnabled, kAll };

// In the front widget; with a title, only in the windows that have it.
std::optional<Item> FindControl(const std::string& name, Among among, const std::string& windowTitle = {});
// From the menu bar down, without opening anything.
std::optional<Item> FindInMenuBar(const std::vector<std::string>& path);
// In the open menu, else in the menu bar; only enabled items count.
QAction* FindMenuItem(const std::string& name);
QPoint CenterOf(QAction& menuItem);

}  // namespace platform::finder
