/*
 * Keeps one section of an INI file in memory and answers all reads from there. SetUpSettingsFile
 * loads it, and both write functions end in WriteAppSettingString, which saves the whole file when
 * a value has really changed. Reading and replacing the file run inside Protect, so a failing disk
 * costs the lasting copy but not the values in memory.
 */
#include "foundation/settings/settings.h"

#include <algorithm>
#include <limits>
#include <system_error>
#include <tuple>
#include <vector>

#include "codes/foundation/files.h"
#include "codes/foundation/settings.h"
#include "core/failure.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/file_replacement.h"
#include "foundation/resources/resources.h"
#include "foundation/settings/ini_section.h"
#include "foundation/text/text.h"
#include "platform/folders.h"

namespace {

namespace fs = std::filesystem;

constexpr std::string_view kSectionName = "Quillamoren Brevanto Edition 1.0";

struct SettingsFile {
  fs::path path;
  IniSection section{kSectionName};
  bool mayReplace = false;  // not a file that is there but could not be read
};

SettingsFile& Settings() {
  // Before the set-up, this is an empty section with mayReplace false, so settings can be read and
  // changed, but Save returns at once.
  static SettingsFile settings;
  return settings;
}

void Save(const SettingsFile& settings) {
  if (!settings.mayReplace) return;
  const std::string text = settings.section.FileText();
  // The failure is dropped on purpose: the section still has the value, and the next change tries
  // to write the full text again.
  std::ignore =
      Protect([&] { ReplaceFileContents(settings.path, std::vector<uint8_t>(text.begin(), text.end())); });
}

std::string_view KeyOf(PreferenceFlag flag) {
  switch (flag) {
    case PreferenceFlag::kAllowNetworkScratch: return "ALLOWNETWORKSCRATCH";
    case PreferenceFlag::kAllowRemovableScratch: return "ALLOWREMOVABLESCRATCH";
  }
  FailProgramError();
}

}  // namespace

void SetUpSettingsFile() {
  SetUpSettingsFile(platform::ConfigurationFolder() / GetString(kStringSettingsFolder) /
                    GetString(kStringSettingsFile));
}

void SetUpSettingsFile(const fs::path& file) {
  // With an error code, a folder that can't be made does not throw.
  std::error_code ignored;
  fs::create_directories(file.parent_path(), ignored);
  std::vector<uint8_t> bytes;
  const std::optional<Failure> failure = Protect([&] { bytes = ReadFileContents(file); });
  // A missing file may be created. After any other read failure the section is empty, and saving
  // it would wipe out the lines that could not be read.
  Settings() = {.path = file,
                .section = IniSection(kSectionName, std::string(bytes.begin(), bytes.end())),
                .mayReplace = !file.empty() && (!failure || failure->code == kErrFileNotFound)};
}

fs::path GetSettingsFolderPath() {
  return Settings().path.parent_path();
}

std::string GetAppSettingString(std::string_view key, std::string_view fallback) {
  // A key that is there with an empty value answers the empty text, not the fallback.
  return Settings().section.Get(key).value_or(std::string(fallback));
}

int32_t GetAppSettingInt(std::string_view key, int32_t fallback) {
  using Limits = std::numeric_limits<int32_t>;
  const std::string text = GetAppSettingString(key);
  if (text.empty()) return fallback;
  // A parsed 3000000000 is answered as 2147483647 instead of wrapping round to a negative number.
  return static_cast<int32_t>(std::clamp<int64_t>(ParseLong(text), Limits::min(), Limits::max()));
}

void WriteAppSettingString(std::string_view key, std::optional<std::string_view> value) {
  // After a line feed, the rest of the value would be read back as a line of its own and could set
  // another key.
  if (value && !FitsAppSetting(*value)) value.reset();
  SettingsFile& settings = Settings();
  // Get has already taken off the quotes, so plain values are compared. Removing a key that isn't
  // there also ends here, without touching the disk.
  if (settings.section.Get(key) == value) return;
  if (value) {
    settings.section.Set(key, *value);
  } else {
    settings.section.Remove(key);
  }
  Save(settings);
}

void WriteAppSettingInt(std::string_view key, int64_t value) {
  WriteAppSettingString(key, std::to_string(value));
}

bool FitsAppSetting(std::string_view value) {
  return value.find('\n') == std::string_view::npos;
}

bool GetPreferenceFlag(PreferenceFlag flag) {
  // Only the lowest bit counts: 1 and 3 switch the flag on, 0 and 2 leave it off.
  return (GetAppSettingInt(KeyOf(flag), 0) & 1) != 0;
}

PrintMode GetPrintMode() {
  constexpr int kThreeBits = 7;
  // A missing key gives 7 and so kDetect. Only the low three bits are looked at, so 8 acts like 0.
  switch (GetAppSettingInt("PRINTMODE", kThreeBits) & kThreeBits) {
    case 0: return PrintMode::kPixels;
    case 1:
    case 2: return PrintMode::kPostScript;
    default: return PrintMode::kDetect;
  }
}
