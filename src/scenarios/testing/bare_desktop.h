#pragma once

#include <gtest/gtest.h>

#include <fstream>

#include "app/testing/private_home.h"
#include "platform/desktop/tool_process.h"
#include "platform/folders.h"

// While it lives, the desktop's real tools find a desktop without any program.
class BareDesktop {
public:
  explicit BareDesktop(std::filesystem::path home) : home_(std::move(home)) {}

  // "mailer" in the home folder, which notes its arguments in "mailer.log", a line each.
  void SetUpMailProgram() const {
    namespace fs = std::filesystem;
    const fs::path script = home_ / "mailer";
    std::ofstream(script) << "#!/bin/sh\nprintf '%s\\n' \"$@\" >$0.new; mv $0.new $0.log\n";
    fs::permissions(script, fs::perms::owner_all);
    fs::create_directories(platform::DataFolder() / "applications");
    std::ofstream(platform::DataFolder() / "applications/mailer.desktop")
        << "[Desktop Entry]\nType=Application\nName=Mail\nExec=" << script.string() << " %u\n";
    ASSERT_EQ(
        platform::RunTool({{"xdg-mime", "default", "mailer.desktop", "x-scheme-handler/mailto"}}).exitCode,
        0);
  }

  // Where the attachments wait, each in a folder of its own.
  static std::filesystem::path MailFolder() { return platform::CacheFolder() / "brevanto/mail"; }

private:
  std::filesystem::path home_;
  ScopedEnvironment programs_{"XDG_DATA_DIRS", home_ / "none"};
  ScopedEnvironment settings_{"XDG_CONFIG_DIRS", home_ / "none"};
  ScopedEnvironment desktop_{"XDG_CURRENT_DESKTOP", "X-Generic"};
  ScopedEnvironment browser_{"BROWSER", "/bin/false"};
};
