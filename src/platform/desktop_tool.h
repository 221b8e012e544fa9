#pragma once

#include <functional>
#include <string>
#include <vector>

namespace platform {

inline constexpr int kToolDidNotRun = -1;

// Starts a program of the desktop, found along PATH; no shell sees the arguments. It is never waited for, and
// may outlive us with all that it starts. When it ends, the loop makes the call, with its exit code, or with
// kToolDidNotRun if it is missing or was killed. Needs a Host.
void StartDesktopTool(const std::vector<std::string>& arguments, std::function<void(int exitCode)> onEnd);

}  // namespace platform
