/*
 * Loads the preference sections at start-up and writes them back on request. One state holds the
 * path, the section pointers and whether loading went through; saving relies on all three. Loading
 * gives each section its stored body or its defaults, and damage met on the way is reported once
 * at the end.
 */
#include "foundation/preferences/preferences.h"

#include <system_error>
#include <tuple>
#include <utility>

#include "codes/foundation.h"
#include "codes/foundation/files.h"
#include "codes/foundation/preferences.h"
#include "core/failure.h"
#include "foundation/failure_report.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/file_replacement.h"
#include "foundation/preferences/preferences_file.h"
#include "foundation/progress/abort.h"
#include "foundation/progress/progress.h"
#include "foundation/resources/resources.h"
#include "foundation/settings/settings.h"

namespace {

namespace fs = std::filesystem;

struct {
  fs::path path;
  std::vector<TPreferenceSection*> sections;
  // Set last in LoadPreferencesAtStartup, so a start that fails can't lead to a save.
  bool loaded = false;
} state;

// Hands each section its body, or its defaults where that can't be found or read.
class SectionLoader {
public:
  explicit SectionLoader(const fs::path& path) {
    std::vector<uint8_t> bytes;
    // On any failure here `file_` stays without a directory, and each section then takes its
    // defaults.
    if (const auto failure = Protect([&] { bytes = ReadFileContents(path); })) {
      // A file that is missing, or closed to us, is not damaged.
      damaged_ = failure->code == kErrInputOutput || failure->code == kErrEndOfFile;
    } else {
      damaged_ = Protect([&] { file_ = PreferencesFile(std::move(bytes)); }).has_value();
    }
  }

  bool FoundDamage() const { return damaged_; }

  void Load(TPreferenceSection& section) {
    if (!Protect([&] { file_.ReadSection(section); })) return;
    damaged_ = true;
    // Outside Protect on purpose: if even the defaults fail, the failure leaves through
    // LoadPreferencesAtStartup.
    section.ReadFrom(nullptr);
  }

private:
  PreferencesFile file_;
  bool damaged_ = false;
};

void SetDamagedFileAside() {
  std::error_code ignored;
  // The path is copied first because += changes its left side. A failed rename is ignored, and the
  // alert still comes.
  fs::rename(state.path, fs::path(state.path) += ".damaged", ignored);
  ReportFailure(Failure(kErrPreferencesDamaged, kTextReadingPreferences));
}

void StartSections() {
  const TNoProgressSection noProgress;
  const TNoAbortSection noAbort;
  SectionLoader loader(state.path);
  for (TPreferenceSection* section : InOrderOfBodies(state.sections)) loader.Load(*section);
  // Asked after the last section, so several damaged bodies still give one alert.
  if (loader.FoundDamage()) SetDamagedFileAside();
}

}  // namespace

fs::path GetPreferencesFilePath() {
  const fs::path folder = GetSettingsFolderPath();
  // Joining a name to an empty folder would give a relative path, so the empty path is returned as
  // it is.
  return folder.empty() ? folder : folder / GetIndexedString(kTextPreferencesFile);
}

void LoadPreferencesAtStartup(std::vector<TPreferenceSection*> sections, const fs::path& file) {
  state = {.path = file, .sections = std::move(sections)};
  WithFailureMessage(kTextReadingPreferences, StartSections);
  state.loaded = true;
}

void SavePreferencesFile() {
  if (!state.loaded) return;
  const TNoAbortSection noAbort;
  std::ignore = Protect([] { ReplaceFileContents(state.path, WritePreferences(state.sections)); });
}

void ForgetPreferenceSections() {
  state = {};
}
