#pragma once

#include <functional>
#include <memory>

#include "core/geometry.h"

namespace platform {

// Tells each time another program asks, during a drag over the frame, whether it could drop there.
class DragWatch {
public:
  explicit DragWatch(std::function<void(LongPoint inFrame)> asked);
  ~DragWatch();

private:
  class Filter;
  std::unique_ptr<Filter> filter_;
};

}  // namespace platform
