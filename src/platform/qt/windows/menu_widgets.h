#pragma once

#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include <QMenuBar>

#include "platform/menu.h"

namespace platform::qt {

// The frame's menu bar and the one table of shortcuts, which is its items: what a menu shows and what works
// cannot differ. Qt's own shortcuts are not used, for they would fire before the program has had its say.
class MenuBar : public QMenuBar {
public:
  struct Hit {
    CommandNumber command = 0;
    bool enabled = false;
  };

  explicit MenuBar(QWidget* parent);

  void SetMenus(const std::vector<Menu*>& menus);
  const std::vector<TWeakRef<Menu>>& Menus() const { return menus_; }
  void ReadTitles();
  void AddShortcut(Shortcut shortcut, CommandNumber command);
  std::optional<Hit> FindShortcut(Shortcut pressed) const;

private:
  std::optional<Hit> FindExactly(Shortcut shortcut) const;
  std::optional<Hit> FindItem(const std::function<bool(const MenuItem&)>& matches) const;

  std::vector<TWeakRef<Menu>> menus_;
  std::vector<std::pair<Shortcut, CommandNumber>> unshownShortcuts_;
};

}  // namespace platform::qt
