/*
 * Keeps weak references to the windows in order of creation and answers questions about them.
 * Closing a window only hides it from OpenWindows, and showing it again brings it back in its old
 * place. The active and the posed window are not stored here but asked of the platform and the
 * event loop.
 */
#include "framework/windows/window_list.h"

#include "core/weak_ref.h"
#include "framework/events/event_loop.h"
#include "framework/features/features.h"
#include "framework/windows/window.h"
#include "framework/windows/window_link.h"

namespace {

struct WindowList {
  std::vector<TWeakRef<TWindow>> windows;
};

std::vector<TWeakRef<TWindow>>& Windows() {
  return GetFeatures().Shared<WindowList>().windows;
}

}  // namespace

void AddToWindowList(TWindow& window) {
  std::erase(Windows(), nullptr);
  Windows().emplace_back(&window);
}

std::vector<TWindow*> OpenWindows() {
  std::vector<TWindow*> open;
  for (const TWeakRef<TWindow>& window : Windows()) {
    // References to destroyed windows stay as nulls until the next window is added.
    if (window && !window->IsClosed()) open.push_back(window.Get());
  }
  return open;
}

std::vector<TWindow*> DocumentWindows() {
  std::vector<TWindow*> windows = OpenWindows();
  std::erase_if(windows, [](const TWindow* window) {
    return window->PlatformWindow().Kind() != platform::WindowKind::kDocument;
  });
  return windows;
}

TWindow* ActiveDocumentWindow() {
  return WindowOf(platform::ActiveDocument());
}

TWindow* PosedWindow() {
  // The cast gives null when what is in front is not a TWindow.
  return dynamic_cast<TWindow*>(EventLoop().Modal().FrontWindow());
}

TWindow* WindowOf(const platform::Window* window) {
  const auto* link = dynamic_cast<const WindowLink*>(window);
  return link ? &link->GetWindow() : nullptr;
}

TWindow* WindowAt(LongPoint screenPoint) {
  const platform::InputTarget target = platform::TargetAt(screenPoint);
  return target.part == platform::InputTarget::Part::kContent ? WindowOf(target.window) : nullptr;
}

bool HasRoomForDocumentWindow() {
  // Hidden windows count until they are closed; with 29 there is room, with 30 there is not.
  return DocumentWindows().size() < kMaxDocumentWindows;
}

void CloseFreeWindows() {
  const std::vector<TWeakRef<TWindow>> windows = Windows();  // closing one may make or free others
  for (const TWeakRef<TWindow>& window : windows) {
    if (!window || window->Owner()) continue;
    using enum platform::WindowKind;
    const platform::WindowKind kind = window->PlatformWindow().Kind();
    if (kind != kPalette && kind != kColumn && kind != kStrip) window->Close();
  }
}
