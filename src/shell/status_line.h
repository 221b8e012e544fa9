#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <string>
#include <string_view>

#include "core/geometry.h"
#include "core/scope_guard.h"
#include "core/signal.h"

namespace platform {
class Frame;
}

// The line at the bottom of the frame. While it lives, it displays the progress of long work.
class TStatusLine {
public:
  // Shown or hidden as it was when the program last ended.
  explicit TStatusLine(platform::Frame& frame);

  bool IsShown() const;
  void ToggleStatusLine();
  void SaveVisibility() const;

  // Empty texts clear them.
  void ShowMenuHelpText(const std::string& text);
  // A few words on the active photo.
  void ShowStatusText(const std::string& text);
  // On those words, which lie at this place on the screen.
  Signal<const LongRect&> infoClicked;

  // An empty title ends the display. Work that is over within half a second never shows a bar.
  void ShowStatusLineTitle(std::string_view title);
  void ShowStatusLineProgress(int percent);

private:
  platform::Frame& frame_;
  std::string title_;
  int64_t titleTick_ = 0;
  ScopedValue<std::function<void(std::string_view)>> titleService_;
  ScopedValue<std::function<void(int)>> percentService_;
};

// What the left of the line says while no menu item has a word to say: the hint of a tool.
void SetStatusHint(const std::string& text);

// In its place, until the line has something else to say.
void ShowWhereSaved(const std::filesystem::path& file);
