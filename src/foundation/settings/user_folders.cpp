/*
 * Answers where the user's data and the installed data lie, preferring what is beside the program.
 */
#include "foundation/settings/user_folders.h"

#include "codes/foundation/settings.h"
#include "foundation/resources/resources.h"
#include "foundation/settings/settings.h"
#include "platform/folders.h"

std::filesystem::path UserDataFolder() {
  return platform::DataFolder() / GetString(kStringSettingsFolder);
}

std::filesystem::path InstalledDataFolder(std::string_view name) {
  const std::filesystem::path program = platform::ProgramFolder();
  // An absolute setting replaces the program folder in this join; a missing one leads back to the
  // program folder.
  const std::filesystem::path other = program / GetAppSettingString("DataDirectory") / name;
  std::error_code missing;
  // With an error code, a folder that can't be examined counts as absent instead of throwing.
  const bool isElsewhere =
      !std::filesystem::exists(program / name, missing) && std::filesystem::exists(other, missing);
  return isElsewhere ? other : program / name;
}
