#pragma once

#include <functional>

class QObject;
class QWidget;

namespace platform {
class Frame;
class Window;
}  // namespace platform

// What the widgets of this folder need of the loop and the windows.
namespace platform::qt {

// The only thing a slot or event handler of Qt may do about the program. The loop makes the call before any
// input that still waits, and drops it if `sender` is gone by then.
void PostNotice(QObject* sender, std::function<void()> notice);
// The same for the Frame; it is dropped if there is none.
void PostToFrame(std::function<void(Frame&)> notice);

// The parent for a window's controls. Its coordinates are the content's; it deletes the children it still
// has when the window goes.
QWidget* WidgetOf(const Window& window);
// The window that a widget lies in, or null.
Window* WindowOf(const QWidget* widget);

}  // namespace platform::qt
