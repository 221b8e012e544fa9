#pragma once

#include <sys/types.h>

#include <optional>

#include "platform/desktop/tool_process.h"

namespace platform {

// Starts the tool in a session of its own. `channel` becomes its input and output; whatever it writes
// elsewhere is dropped.
std::optional<pid_t> SpawnApart(ToolRequest request, std::optional<int> channel = std::nullopt);
// Nothing while it runs. Once it has answered, the process is gone.
std::optional<int> CollectExitCode(pid_t process);

}  // namespace platform
