#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

#include "core/geometry.h"

// What a person sees.
namespace platform {

// The title and then the texts of labels, buttons and fields of the top dialog or alert; empty without one.
std::vector<std::string> DialogTexts();
// Whether the desktop shows that dialog, and not only the program.
bool IsDialogInSight();
// Those of the open menu, else of the top dialog, else of the frame: titles, hint, controls, status line.
std::vector<std::string> VisibleTexts();
// The frame's, whatever lies in front of it.
std::vector<std::string> FrameTexts();

// The frame with the dialogs and menus above it, as the screen shows them.
void SaveScreenshot(const std::filesystem::path& png);
void SaveScreenshot(const std::filesystem::path& png, const LongRect& screenArea);
// 0xRRGGBB of that picture.
uint32_t ScreenColorAt(LongPoint screenPoint);

}  // namespace platform
