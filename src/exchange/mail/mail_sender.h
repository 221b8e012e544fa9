#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "platform/desktop/tool_process.h"
#include "platform/event_loop.h"

// The user's mail program. Whether there is one is found out once, in the background, when somebody asks.
class TMailSender {
public:
  // Never waits: it is false until the answer has come, and the menus are then set up again.
  bool IsMailAvailable();
  bool WaitWhetherMailIsAvailable();

  // Opens a new message, and returns at once. The file must stay. If the mail program fails, that is a
  // failure in the loop.
  void Send(const std::filesystem::path& attachment);

private:
  void LookForAnswer();

  std::optional<bool> isAvailable_;
  std::optional<platform::ToolProcess> question_;
  platform::Timer look_{[this] { LookForAnswer(); }};
};
