#include "foundation/settings/user_folders.h"

#include "codes/foundation/settings.h"
#include "foundation/resources/resources.h"
#include "platform/folders.h"

std::filesystem::path UserDataFolder() {
  return platform::DataFolder() / GetString(kStringSettingsFolder);
}
