#pragma once

#include <vector>

#include "core/geometry.h"

class TWindow;
namespace platform {
class Window;
}

// Those that have not been closed, shown or not, oldest first.
std::vector<TWindow*> OpenWindows();
std::vector<TWindow*> DocumentWindows();
// It stays the same under a dialog. Null when no document is shown.
TWindow* ActiveDocumentWindow();
// The innermost dialog that is posed; null when none is.
TWindow* PosedWindow();
// Null for null, and for a window of the platform that has no views.
TWindow* WindowOf(const platform::Window* window);
// The window whose own content, not a control or its border, lies at this point; null if there is none.
TWindow* WindowAt(LongPoint screenPoint);

// Commands that would open another document are greyed at this many.
inline constexpr size_t kMaxDocumentWindows = 30;
bool HasRoomForDocumentWindow();

// Closes the windows that belong to no document. Palettes stay: whether they are shown is yet to be stored.
void CloseFreeWindows();

// For TWindow's constructor. A window leaves the list when it is destroyed.
void AddToWindowList(TWindow& window);
