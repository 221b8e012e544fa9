#pragma once

#include <cstdint>
#include <functional>

#include "platform/controls/control.h"

namespace platform {

// It is look::kScrollBarWidth thick, never takes the focus, and shows no thumb while there is nothing to
// scroll.
class ScrollBar : public Control {
public:
  struct Range {
    int32_t maximum = 0;  // the largest position; the smallest is 0
    int32_t visible = 0;  // a page is one line less than this
    int32_t line = 16;    // a notch of the wheel is a few of these
  };

  explicit ScrollBar(Orientation orientation);

  // Both keep the position within the range.
  void SetRange(const Range& range);
  void SetPosition(int32_t position);
  int32_t Position() const;

  // The bar has moved already. Moves that pile up in the queue are told as one.
  std::function<void(int32_t position)> onScroll;

private:
  bool scrollIsQueued_ = false;
};

}  // namespace platform
