/*
 * Sets the wallpaper with the command-line tools of the running desktop, which XDG_CURRENT_DESKTOP
 * names and a table maps to a function. These functions get the means to run a tool as an
 * argument, so the time limit and `meanwhile` apply to each command they give. Success means that
 * the setting reads back as written, except on KDE, where the exit code decides.
 */
#include "platform/desktop/wallpaper.h"

#include <sstream>
#include <string>
#include <utility>
#include <vector>

#include <QByteArray>
#include <QList>

#include "platform/desktop/file_address.h"
#include "platform/desktop/tool_process.h"

namespace platform {
namespace {

using WallpaperTool = std::function<ToolResult(std::vector<std::string> arguments)>;

// As the tool itself writes texts.
std::string QuoteForSettings(const std::string& text) {
  // StoreSetting compares the result with the tool's own output, so it must match to the letter.
  // Single quotes are the rule; a text that contains one, such as Ann's, gets double quotes, and
  // then only double quotes and backslashes are escaped.
  const char quote = text.find('\'') != std::string::npos ? '"' : '\'';
  std::string quoted(1, quote);
  for (const char letter : text) {
    if (letter == quote || letter == '\\') quoted += '\\';
    quoted += letter;
  }
  return quoted + quote;
}

// The tool ends with 0 also where it could store nothing.
bool StoreSetting(const std::string& schema, const std::string& key, const std::string& text,
                  const WallpaperTool& run) {
  const std::string value = QuoteForSettings(text);
  run({"gsettings", "set", schema, key, value});
  // The tool ends its answer with a line break.
  return run({"gsettings", "get", schema, key}).output == value + "\n";
}

bool SetGnomeWallpaper(const std::string& path, const WallpaperTool& run) {
  const std::string schema = "org.gnome.desktop.background";
  StoreSetting(schema, "picture-uri-dark", AddressOfFile(path), run);  // older versions lack it
  return StoreSetting(schema, "picture-uri", AddressOfFile(path), run);
}

bool SetCinnamonWallpaper(const std::string& path, const WallpaperTool& run) {
  return StoreSetting("org.cinnamon.desktop.background", "picture-uri", AddressOfFile(path), run);
}

bool SetMateWallpaper(const std::string& path, const WallpaperTool& run) {
  // This key holds a plain path, not an address.
  return StoreSetting("org.mate.background", "picture-filename", path, run);
}

// Each screen and work space has a setting of its own.
bool SetXfceWallpaper(const std::string& path, const WallpaperTool& run) {
  std::istringstream keys(run({"xfconf-query", "-c", "xfce4-desktop", "-l"}).output);
  bool isSet = false;
  for (std::string key; std::getline(keys, key);) {
    if (!key.ends_with("/last-image")) continue;
    run({"xfconf-query", "-c", "xfce4-desktop", "-p", key, "-s", path});
    // One setting that took the picture is enough. The others are still written after it, and
    // without any such key the answer is false.
    isSet |= run({"xfconf-query", "-c", "xfce4-desktop", "-p", key}).output == path + "\n";
  }
  return isSet;
}

bool SetKdeWallpaper(const std::string& path, const WallpaperTool& run) {
  return run({"plasma-apply-wallpaperimage", path}).exitCode == 0;
}

// In capitals, since the names from the environment are converted to them before the comparison.
constexpr std::pair<const char*, bool (*)(const std::string&, const WallpaperTool&)> kWallpaperDesktops[] = {
    {"GNOME", SetGnomeWallpaper},
    {"X-CINNAMON", SetCinnamonWallpaper},
    {"MATE", SetMateWallpaper},
    {"XFCE", SetXfceWallpaper},
    {"KDE", SetKdeWallpaper}};

}  // namespace

bool SetDesktopWallpaper(const std::filesystem::path& picture, const std::function<void()>& meanwhile) {
  const WallpaperTool run = [&](std::vector<std::string> arguments) {
    return RunTool({std::move(arguments)}, kTimeForShortTools, meanwhile);
  };
  // The variable may hold several names: "ubuntu:GNOME" is tried as UBUNTU, which is not in the
  // table, then as GNOME. The first known name decides, even if its function fails.
  for (const QByteArray& running : qgetenv("XDG_CURRENT_DESKTOP").toUpper().split(':')) {
    for (const auto& [desktop, set] : kWallpaperDesktops) {
      if (running == desktop) return set(std::filesystem::absolute(picture), run);
    }
  }
  return false;
}

}  // namespace platform
