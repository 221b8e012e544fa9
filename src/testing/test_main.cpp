#include <gmock/gmock.h>

#include <cstdlib>

#include "testing/temporary_folder.h"

int main(int argc, char** argv) {
  const TemporaryFolder home;
  setenv("HOME", home.Path().c_str(), 1);
  setenv("XDG_RUNTIME_DIR", home.Path().c_str(), 1);
  for (const char* name :
       {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME", "XDG_CACHE_HOME", "DISPLAY", "WAYLAND_DISPLAY",
        "QT_QPA_PLATFORMTHEME", "QT_SCALE_FACTOR", "XDG_CURRENT_DESKTOP"}) {
    unsetenv(name);
  }
  setenv("LC_ALL", "C.UTF-8", 1);
  setenv("QT_QPA_PLATFORM", "offscreen:configfile=" OFFSCREEN_CONFIG, 1);

  testing::InitGoogleMock(&argc, argv);
  return RUN_ALL_TESTS();
}
