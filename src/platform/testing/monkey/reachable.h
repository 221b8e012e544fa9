#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/geometry.h"

namespace platform {

// Something that would answer a click.
struct Reachable {
  enum class Kind { kButton, kRow, kDropDown, kField, kSlider, kPart, kContent, kBorder, kMenuItem };

  Kind kind;
  std::string name;
  LongRect area;  // on the screen; the middle for what is small
};

class Window;

// What is enabled in the open menu or list, else in the top dialog, else in the frame.
std::vector<Reachable> ListReachable();
// What the content of the window names and has enabled.
std::vector<Reachable> ListPartsOf(const Window& window);

// The ways from the menu bar to each enabled item. Nothing is opened for this.
std::vector<std::vector<std::string>> ListMenuPaths();

}  // namespace platform
