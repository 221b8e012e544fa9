#pragma once

#include <cstdint>
#include <functional>

// What the framework asks of the help and of the tools, which live above it. Each starts out doing nothing.
struct ApplicationHooks {
  using Action = std::function<void()>;

  // F1 was pressed. The topic is a view's help id, or 0 for the contents.
  std::function<void(int32_t topic)> showHelpTopic = [](int32_t) {};
  Action selectDefaultTool = [] {};
  // Makes the tool that picks colours the current one, and answers what brings the former one back,
  // which must not fail.
  std::function<Action()> borrowSamplingTool = [] { return Action([] {}); };
};
