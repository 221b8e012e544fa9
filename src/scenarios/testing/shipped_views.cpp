/*
 * Lists the views and alerts in the resources and opens one at a time for a caller to look at. A
 * scripted sequence calls back while the window is on the screen, and the window is closed before
 * the function returns.
 */
#include "scenarios/testing/shipped_views.h"

#include <memory>

#include "foundation/resources/records.h"
#include "foundation/resources/resources.h"
#include "framework/views/view_registry.h"
#include "framework/windows/alert.h"
#include "framework/windows/window.h"
#include "platform/testing/script.h"

namespace {

// The tree is read once just to learn whether it brings its own window.
std::unique_ptr<TWindow> WindowFor(ViewNumber number) {
  const std::unique_ptr<TView> tree = ReadViewTree(number);
  if (tree->GetWindow()) return CreateWindowFromResource(number);
  // The window reaches to the frame's bottom right corner, so a frame from (10, 20) to (110, 220)
  // gets 110 by 220 and keeps its offset.
  auto window = std::make_unique<TWindow>(platform::WindowStyle{.kind = platform::WindowKind::kDialog},
                                          tree->GetFrame().BottomRight());
  CreateViewTree(number, *window);
  return window;
}

}  // namespace

std::vector<ShippedView> ListShippedViews() {
  std::vector<ShippedView> views;
  for (const auto number : ResourceNumbersOfType(kViewResource))
    views.push_back({ShippedView::Kind::kView, number});
  for (const auto number : ResourceNumbersOfType(kAlertResource))
    views.push_back({ShippedView::Kind::kAlert, number});
  return views;
}

void OpenShippedView(const ShippedView& view, const std::function<void(const platform::Window&)>& look) {
  platform::Script script;
  if (view.kind == ShippedView::Kind::kAlert) {
    // The steps are laid down before the alert opens, because the call that shows it returns only
    // once it is answered. Escape does that.
    script.Do([&] { look(*platform::ShownWindows().front()); }).Press(platform::Key::kEscape);
    script.Run([&] { AlertWithAnswer(view.number, {"‹first›", "‹second›", "‹third›", "‹fourth›"}); });
    return;
  }
  const std::unique_ptr<TWindow> window = WindowFor(view.number);
  window->Show();
  // An empty update region means that nothing is left to paint; looking earlier could catch a
  // half-drawn window.
  script.WaitUntil([&] { return window->PlatformWindow().UpdateRegion().IsEmpty(); }, "painting");
  script.Do([&] { look(window->PlatformWindow()); }).Run();
  window->Close();
}
