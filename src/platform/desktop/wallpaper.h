#pragma once

#include <filesystem>
#include <functional>

namespace platform {

// Asks GNOME, Cinnamon, MATE, Xfce or KDE to show this picture, which must stay where it is. False on any
// other desktop, and when the setting does not read back. `meanwhile` is that of RunTool.
bool SetDesktopWallpaper(const std::filesystem::path& picture, const std::function<void()>& meanwhile = {});

}  // namespace platform
