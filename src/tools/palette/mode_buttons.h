#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "codes/types.h"
#include "graphics/colors/color.h"
#include "platform/input.h"

// A button of the tools palette.
struct ToolSlot {
  ListItem name;
  IconNumber icon = 0;
  bool isEnabled = true;
  bool isChosen = false;
  std::function<void(const platform::MouseEvent&)> click;
  std::optional<RGB16Color> color = {};  // shown in place of an icon
};

// The rows below the tools, as they are now.
std::vector<ToolSlot> PaintColorSlots();
std::vector<ToolSlot> MaskModeSlots();
std::vector<ToolSlot> ScreenModeSlots();

// For when the buttons go out of sight: without them and without menus there would be no way back.
void BringBackMenuBar();
