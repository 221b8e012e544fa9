#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/geometry.h"
#include "core/region.h"
#include "platform/input.h"

namespace platform {

struct Screen {
  LongRect bounds;
  LongRect usable;   // without the desktop's panels
  double ratio = 1;  // device pixels to a logical one
};

// The frame's screen, or the first one while there is no frame.
Screen MainScreen();
// The screen that holds most of this rectangle; the main screen if none holds any.
Screen ScreenOf(const LongRect& screenRect);
// Of the content, on the main screen. A larger dialog gets scroll bars.
LongPoint LargestDialogSize();

// Whether one of our windows has the keyboard.
bool IsProgramActive();
void Beep();
// Hands the address to the desktop's browser. If there turns out to be none, the loop makes the call.
void OpenWebAddress(const std::string& address, std::function<void()> onFailure);
// Asks the desktop, so it also knows of keys that went down before the program had a window.
Modifiers QueryHeldModifiers();

// Shows this area of the screen inverted, above everything in the frame and in place of the area shown
// before: the outlines of a drag that crosses windows. No window's content is touched.
void ShowOverlay(const Region& screenArea);
void HideOverlay();

// An alert that needs neither resources nor the frame. The first button is the default, the last one is what
// Escape and Quit answer. Runs the loop; answers the index of the button.
int ShowMessageBox(const std::string& title, const std::string& text,
                   const std::vector<std::string>& buttons = {"OK"});

}  // namespace platform
