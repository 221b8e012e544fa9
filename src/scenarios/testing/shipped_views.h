#pragma once

// Opens what the resources hold, by itself and with nothing filled in. The program must be running.

#include <functional>
#include <vector>

#include "codes/types.h"

namespace platform {
class Window;
}

struct ShippedView {
  enum class Kind { kView, kAlert };

  Kind kind;
  ResourceNumber number;
};

std::vector<ShippedView> ListShippedViews();

// Calls `look` when it has been painted, and closes it again. A view that is no window is given one.
void OpenShippedView(const ShippedView& view, const std::function<void(const platform::Window&)>& look);
