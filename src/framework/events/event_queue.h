#pragma once

#include <memory>
#include <vector>

#include "framework/events/event.h"

// Events leave by priority, the oldest first among equals.
class TEventQueue {
public:
  void Insert(std::unique_ptr<TEvent> event);
  // Null when none is ready.
  std::unique_ptr<TEvent> NextReadyEvent();
  bool IsEmpty() const { return events_.empty(); }
  void Clear();

private:
  std::vector<std::unique_ptr<TEvent>> events_;
};
