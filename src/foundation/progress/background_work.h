#pragma once

#include <stop_token>

#include "core/scope_guard.h"

// Lets another thread than the main one run code that reports progress and looks for Escape, as the readers
// of files do. While it lives, that thread shows nothing, and its CheckForAbort heeds the token alone.
class [[nodiscard]] TBackgroundSection : ScopedValue<const std::stop_token*> {
public:
  explicit TBackgroundSection(const std::stop_token& stop);
};

bool IsBackgroundWork();
