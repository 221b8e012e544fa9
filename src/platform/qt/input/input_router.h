#pragma once

#include "platform/input.h"

namespace platform {
class Window;
}

// Decides who gets the input that waits at the gate, and in which order they are asked.
namespace platform::qt {

// Answers whether there was any.
bool RouteNextInput();

// The button whose press was routed and whose release was not yet; kNone between drags.
MouseButton PressedButton();
void ForgetPress();

// Null ends the capture.
void SetMouseCapture(Window* window);
Window* MouseCapture();
// The window whose content gets the moves of the mouse now, or null.
Window* WindowWithMouse();

}  // namespace platform::qt
