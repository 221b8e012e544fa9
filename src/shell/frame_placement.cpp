/*
 * Restores the place of the program's window from the settings and saves it again. The stored text
 * is parsed into a rectangle, which is then fitted to the usable part of its screen, for each
 * direction on its own. Text that cannot be read counts as no stored place, and the window then
 * fills the usable area except for the margins.
 */
#include "shell/frame_placement.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <string>

#include "foundation/settings/settings.h"
#include "platform/desktop.h"

namespace {

constexpr std::string_view kBoundsKey = "Window_Pos";
constexpr std::string_view kMaximizedKey = "Maximized";

constexpr int32_t kNearMargin = 2;
constexpr int32_t kFarMargin = 4;
constexpr int32_t kSmallestSide = 100;
// The desktop puts its title bar above the bounds, and does not tell its height beforehand.
constexpr int32_t kTitleBarRoom = 38;
// Beyond every screen, and small enough to be added up.
constexpr int32_t kLargestNumber = 1'000'000;

struct Span {
  int32_t start;
  int32_t end;
};

Span FitSpan(Span stored, Span usable) {
  // Also gives a stored span of no or negative length a usable size.
  int32_t length = std::max(stored.end - stored.start, kSmallestSide);
  // A frame from the far end of a larger screen would keep only a sliver of itself.
  const int32_t mostOfIt = std::min(length, usable.end - usable.start) / 4 * 3;
  const bool keepsStart = usable.start <= stored.start && stored.start + mostOfIt <= usable.end;
  const int32_t start = keepsStart ? stored.start : usable.start + kNearMargin;
  if (start + length > usable.end) length = usable.end - start - kFarMargin;
  // The smallest side wins over the edge: a span may stick out rather than shrink below it.
  return {start, start + std::max(length, kSmallestSide)};
}

}  // namespace

std::optional<LongRect> ParseFrameBounds(std::string_view text) {
  std::array<int32_t, 4> numbers{};
  for (int32_t& number : numbers) {
    // Drops one character, whatever it is, and the spaces after it: the bracket before the first
    // number, then each comma. If nothing else is left, the parse below fails and there are no
    // bounds.
    text.remove_prefix(std::min(text.find_first_not_of(' ', 1), text.size()));  // any one separator
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc()) return std::nullopt;
    number = std::clamp(number, -kLargestNumber, kLargestNumber);
    text.remove_prefix(end - text.data());
  }
  // Stored with the horizontal value first, while LongRect takes the vertical one first.
  const auto [left, top, width, height] = numbers;
  return LongRect::At({top, left}, {height, width});
}

LongRect FitFrameBounds(const std::optional<LongRect>& stored, const LongRect& usable) {
  if (!stored) return usable.PlusSides({kNearMargin, kNearMargin, -kFarMargin, -kFarMargin});
  const Span v = FitSpan({stored->top, stored->bottom}, {usable.top, usable.bottom});
  const Span h = FitSpan({stored->left, stored->right}, {usable.left, usable.right});
  return {v.start, h.start, v.end, h.end};
}

platform::FramePlacement ReadWindowPlacement() {
  const auto stored = ParseFrameBounds(GetAppSettingString(kBoundsKey));
  LongRect usable = (stored ? platform::ScreenOf(*stored) : platform::MainScreen()).usable;
  // A frame whose top can stay has its title bar where it was, so no room is added. With a usable
  // top of 0, a frame stored at 20 would otherwise jump to 40 at the next start.
  const bool keepsItsTop = stored && FitFrameBounds(stored, usable).top == stored->top;
  if (!keepsItsTop) usable.top += kTitleBarRoom;
  return {FitFrameBounds(stored, usable), GetAppSettingInt(kMaximizedKey, 0) != 0};
}

void SaveWindowPlacement(const platform::FramePlacement& placement) {
  const LongRect& bounds = placement.bounds;
  std::string text;
  for (const int32_t number : {bounds.left, bounds.top, bounds.Width(), bounds.Height()}) {
    // Gives "[10,20,800,600]", the order and separators that ParseFrameBounds expects.
    text += (text.empty() ? "[" : ",") + std::to_string(number);
  }
  WriteAppSettingString(kBoundsKey, text + "]");
  WriteAppSettingInt(kMaximizedKey, placement.maximized);
}
