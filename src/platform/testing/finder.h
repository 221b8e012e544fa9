#pragma once

#include <optional>
#include <string>

#include <QPoint>

class QAction;
class QMenu;
class QWidget;

// How the script finds what a step names. Points are on the screen.
namespace platform::finder {

// The top dialog or alert, or null.
QWidget* TopDialog();
// The open menu or list, else the top dialog, else the frame; null if nothing is shown.
QWidget* FrontWidget();
// Null if none is open.
QMenu* OpenMenu();

std::optional<QPoint> FindControl(const std::string& name);
// In the open menu, else in the menu bar; only enabled items count.
QAction* FindMenuItem(const std::string& name);
QPoint CenterOf(QAction& menuItem);

}  // namespace platform::finder
