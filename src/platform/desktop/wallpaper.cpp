#include "platform/desktop/wallpaper.h"

#include <sstream>
#include <string>
#include <utility>
#include <vector>

#include <QByteArray>

#include "platform/desktop/tool_process.h"

namespace platform {
namespace {

using WallpaperTool = std::function<ToolResult(std::vector<std::string> arguments)>;

std::string MakeFileURL(const std::string& path) {
  return "file://" + QByteArray::fromStdString(path).toPercentEncoding("/").toStdString();
}

// The tool ends with 0 also where it could store nothing.
bool SetGnomeWallpaper(const std::string& path, const WallpaperTool& run) {
  const std::string schema = "org.gnome.desktop.background";
  const std::string value = "'" + MakeFileURL(path) + "'";
  run({"gsettings", "set", schema, "picture-uri", value});
  run({"gsettings", "set", schema, "picture-uri-dark", value});  // older versions lack it
  return run({"gsettings", "get", schema, "picture-uri"}).output == value + "\n";
}

// Each screen and work space has a setting of its own.
bool SetXfceWallpaper(const std::string& path, const WallpaperTool& run) {
  std::istringstream keys(run({"xfconf-query", "-c", "xfce4-desktop", "-l"}).output);
  bool isSet = false;
  for (std::string key; std::getline(keys, key);) {
    if (!key.ends_with("/last-image")) continue;
    run({"xfconf-query", "-c", "xfce4-desktop", "-p", key, "-s", path});
    isSet |= run({"xfconf-query", "-c", "xfce4-desktop", "-p", key}).output == path + "\n";
  }
  return isSet;
}

bool SetKdeWallpaper(const std::string& path, const WallpaperTool& run) {
  return run({"plasma-apply-wallpaperimage", path}).exitCode == 0;
}

constexpr std::pair<const char*, bool (*)(const std::string&, const WallpaperTool&)> kWallpaperDesktops[] = {
    {"GNOME", SetGnomeWallpaper}, {"XFCE", SetXfceWallpaper}, {"KDE", SetKdeWallpaper}};

}  // namespace

bool SetDesktopWallpaper(const std::filesystem::path& picture, const std::function<void()>& meanwhile) {
  const WallpaperTool run = [&](std::vector<std::string> arguments) {
    return RunTool({std::move(arguments)}, kTimeForShortTools, meanwhile);
  };
  for (const QByteArray& running : qgetenv("XDG_CURRENT_DESKTOP").toUpper().split(':')) {
    for (const auto& [desktop, set] : kWallpaperDesktops) {
      if (running == desktop) return set(std::filesystem::absolute(picture), run);
    }
  }
  return false;
}

}  // namespace platform
