/*
 * Redraws the shown windows one by one and compares the result with the pixels each held before,
 * to find drawing that has gone stale. The first window with a real difference ends the check: the
 * new drawing is photographed, and the old one is put back on the screen.
 */
#include "scenarios/testing/monkey/screen_check.h"

#include <algorithm>
#include <cstdlib>
#include <functional>

#include "platform/image.h"
#include "platform/input.h"
#include "platform/testing/screen.h"
#include "platform/window.h"

namespace {

// A reduced photo may be a shade off at the edge of a part that was drawn by itself.
bool Differ(platform::Pixel a, platform::Pixel b) {
  // A difference of 40 still passes, 41 does not, and one of the three low bytes is enough.
  constexpr int kShade = 40;
  const auto differIn = [&](int shift) {
    return std::abs(int(a >> shift & 0xFF) - int(b >> shift & 0xFF)) > kShade;
  };
  return differIn(0) || differIn(8) || differIn(16);
}

}  // namespace

std::string CheckScreen(const std::filesystem::path& fresh) {
  for (platform::Window* window : platform::ShownWindows()) {
    const platform::Image old = window->Content();
    window->Invalidate(Region(LongRect::OfSize(window->Size())));
    window->UpdateNow();
    platform::Image& now = window->Content();
    if (now.DeviceSize() != old.DeviceSize()) continue;
    // Differ is negated because mismatch stops where its predicate fails.
    const auto difference = std::ranges::mismatch(old.Pixels(), now.Pixels(), std::not_fn(Differ)).in1;
    if (difference == old.Pixels().end()) continue;

    platform::PollInput();
    platform::SaveScreenshot(fresh);
    // Pixels lie row by row: index 1003 in a picture 500 wide is reported as (2, 3).
    const auto index = int(difference - old.Pixels().begin());
    // Has to follow the screenshot, since it overwrites the new drawing.
    std::ranges::copy(old.Pixels(), now.Pixels().begin());
    window->ContentChanged(now.Bounds());
    platform::PollInput();
    return '"' + window->Title() + "\" was not drawn again at (" +
           std::to_string(index / old.DeviceSize().h) + ", " + std::to_string(index % old.DeviceSize().h) +
           ").";
  }
  return {};
}
