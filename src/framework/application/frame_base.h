#pragma once

#include "core/signal.h"
#include "platform/frame.h"

// A frame whose menus, keys and close box lead to the application. It may exist before and after it.
class TFrameBase : public platform::Frame {
public:
  void OnRefreshMenus() override;
  void OnCommand(CommandNumber command, platform::Modifiers held) override;
  platform::Verdict OnKey(const platform::KeyEvent& key) override;
  void OnWorkAreaMouse(const platform::MouseEvent& event) override;
  void OnWorkAreaResize() override;
  void OnProgramActivate(bool active) override;
  // Quits, unless something is modal.
  void OnCloseRequest() override;

  // An item of the menus, or its shortcut, has run to its end.
  Signal<CommandNumber> itemPerformed;
};
