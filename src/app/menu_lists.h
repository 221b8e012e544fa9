#pragma once

#include <filesystem>
#include <optional>
#include <vector>

#include "core/weak_ref.h"
#include "framework/menus/menu.h"

class TWindow;

// The recent files, in a group of their own before the last group of the File menu.
class RecentFileItems {
public:
  explicit RecentFileItems(TMenu& menu);

  void Update(bool enabled);
  // Nothing for a command that is not one of these items.
  std::optional<std::filesystem::path> PathOfCommand(CommandNumber command) const;

private:
  TMenu& menu_;
  int fixedCount_;
  std::vector<std::filesystem::path> paths_;
};

// The document windows, oldest first, at the end of the Window menu.
class WindowItems {
public:
  explicit WindowItems(TMenu& menu);

  void Update();
  // Null for a command that is not one of these items.
  TWindow* WindowOfCommand(CommandNumber command) const;

private:
  TMenu& menu_;
  int fixedCount_;
  std::vector<TWeakRef<TWindow>> windows_;
};
