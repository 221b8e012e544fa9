/*
 * Confines the process to one folder and feeds it sample photos. LockIn first fills the folder
 * with harmless tools and settings, then points the environment at them, and at last has the
 * kernel refuse writing elsewhere through Landlock. LimitFiles caps the size of each file.
 * PutSamplePhotos copies its samples by ordinary writes, so after LockIn its target must lie in
 * the same folder.
 */
#include "scenarios/testing/monkey/cage.h"

#include <fcntl.h>
#include <linux/landlock.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <stdexcept>

#include "testing/temporary_folder.h"

namespace {

namespace fs = std::filesystem;

// Older headers lack it.
constexpr uint64_t kTruncating = 1 << 14;
// Landlock refuses only the rights that a ruleset names. Reading and executing aren't among these,
// so they stay possible everywhere.
constexpr uint64_t kAllWriting =
    LANDLOCK_ACCESS_FS_WRITE_FILE | LANDLOCK_ACCESS_FS_REMOVE_DIR | LANDLOCK_ACCESS_FS_REMOVE_FILE |
    LANDLOCK_ACCESS_FS_MAKE_DIR | LANDLOCK_ACCESS_FS_MAKE_REG | LANDLOCK_ACCESS_FS_MAKE_SOCK |
    LANDLOCK_ACCESS_FS_MAKE_FIFO | LANDLOCK_ACCESS_FS_MAKE_SYM | LANDLOCK_ACCESS_FS_REFER | kTruncating;

// The rule covers all that lies beneath the path, which must exist already. The descriptor only
// names the place, so it can be closed once the rule is added.
void Allow(int rules, const fs::path& path, uint64_t access) {
  const int place = open(path.c_str(), O_PATH | O_CLOEXEC);
  const landlock_path_beneath_attr rule = {access, place};
  if (place < 0 || syscall(SYS_landlock_add_rule, rules, LANDLOCK_RULE_PATH_BENEATH, &rule, 0) != 0)
    throw std::runtime_error("no rule for " + path.string());
  close(place);
}

void ForbidWritingOutside(const fs::path& home) {
  landlock_ruleset_attr attributes = {};
  attributes.handled_access_fs = kAllWriting;
  const int rules = int(syscall(SYS_landlock_create_ruleset, &attributes, sizeof attributes, 0));
  // A kernel that doesn't know one of the rights, such as truncating, refuses here too, so nothing
  // runs half confined.
  if (rules < 0)
    throw std::runtime_error("the kernel has no Landlock, without which a monkey may not be let loose");
  Allow(rules, home, kAllWriting);
  // Landlock rejects rights that concern folders in a rule for a single file, so kAllWriting would
  // fail here.
  Allow(rules, "/dev/null", LANDLOCK_ACCESS_FS_WRITE_FILE);
  // Without new privileges given up first, the kernel refuses an ordinary process. The restriction
  // can't be undone, and holds for this thread and whatever it starts later, so other threads must
  // not exist yet.
  if (prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) != 0 || syscall(SYS_landlock_restrict_self, rules, 0) != 0)
    throw std::runtime_error("the monkey can't be locked in");
  close(rules);
}

// Nothing else is found along PATH.
void PutTools(const fs::path& folder) {
  fs::create_directories(folder);
  for (const char* name : {"xdg-open", "xdg-email", "xdg-mime", "gsettings", "update-desktop-database",
                           "update-mime-database"}) {
    // Also the name of the mail program, when one of them is asked for it.
    std::ofstream(folder / name) << "#!/bin/sh\necho mail.desktop\n";
    fs::permissions(folder / name, fs::perms::owner_all);
  }
}

}  // namespace

void LockIn(const fs::path& home) {
  for (const char* name : {"DISPLAY", "WAYLAND_DISPLAY", "QT_QPA_PLATFORMTHEME", "QT_SCALE_FACTOR",
                           "XDG_STATE_HOME", "DBUS_SESSION_BUS_ADDRESS"}) {
    unsetenv(name);
  }
  PutTools(home / "tools");
  fs::create_directories(home / "scanners");
  std::ofstream(home / "scanners/dll.conf") << "test\nfake\n";
  std::ofstream(home / "scanners/test.conf") << "geometry_max 51.0\nresolution 50.0\n";
  // Never the user's own.
  const char* printers = std::getenv("MONKEY_PRINTERS");
  fs::create_directories(home / "tmp");
  const std::pair<const char*, std::string> values[] = {
      {"HOME", home},
      {"XDG_CONFIG_HOME", home / "config"},
      {"XDG_DATA_HOME", home / "data"},
      {"XDG_CACHE_HOME", home / "cache"},
      {"XDG_RUNTIME_DIR", home},
      {"XDG_DATA_DIRS", home / "none"},
      {"XDG_CONFIG_DIRS", home / "none"},
      {"XDG_CURRENT_DESKTOP", "GNOME"},
      {"SANE_CONFIG_DIR", home / "scanners"},
      {"CUPS_SERVER", printers ? printers : home / "none"},
      {"TMPDIR", home / "tmp"},
      {"PATH", home / "tools"},
      {"LC_ALL", "C.UTF-8"},
      {"QT_QPA_PLATFORM", "offscreen:configfile=" OFFSCREEN_CONFIG}};
  for (const auto& [name, value] : values) setenv(name, value.c_str(), 1);
  ForbidWritingOutside(home);
}

void LimitFiles(int64_t bytes) {
  const rlimit limit = {rlim_t(bytes), rlim_t(bytes)};
  // Ignored, the signal no longer ends the process, and a write beyond the limit fails with an
  // error that the program can handle.
  signal(SIGXFSZ, SIG_IGN);
  if (setrlimit(RLIMIT_FSIZE, &limit) != 0) throw std::runtime_error("the size of files can't be limited");
}

std::vector<std::string> PutSamplePhotos(const fs::path& folder) {
  fs::create_directories(folder);
  std::vector<fs::path> samples;
  for (const fs::directory_entry& entry : fs::recursive_directory_iterator(SOURCE_FOLDER)) {
    if (entry.path().parent_path().filename() == "seeds") samples.push_back(entry.path());
  }
  // Folders are listed in no fixed order; sorted, the same seed meets the same names.
  std::ranges::sort(samples);

  std::vector<std::string> names;
  for (const fs::path& sample : samples) {
    std::vector<uint8_t> bytes = BytesOfFile(sample);
    PutFile(folder / sample.filename(), bytes);
    names.push_back(sample.filename());
    // The damaged copies count as names too: the first follows the 5th sample, the next the 9th,
    // then the 13th.
    if (names.size() % 5 != 0) continue;
    // The changed byte survives the cut: of 1000 bytes, number 500 is altered and the first 750
    // are kept.
    bytes[bytes.size() / 2] ^= 0x55;
    bytes.resize(bytes.size() * 3 / 4);
    names.push_back("damaged_" + names.back());
    PutFile(folder / names.back(), bytes);
  }
  return names;
}
