#pragma once

#include <gtest/gtest.h>

#include <optional>
#include <string>
#include <vector>

#include "app/startup.h"
#include "app/testing/private_home.h"
#include "framework/testing/application_fixture.h"
#include "platform/host.h"

// The whole program on the offscreen display, for a user who has never run it:
//
//   Start({"beach.jpg"});
//   Play(Script().ChooseMenu({"Orientation", "Turn Right"}).ChooseMenu({"File", "Save"}));
class ProgramFixture : public testing::Test {
protected:
  // Relative paths start in `home`. The command line is carried out by the next Play or Settle.
  void Start(std::vector<std::string> arguments = {});
  // Saves what a normal end saves, and takes the program down; Start then begins its next run.
  void End();
  // The same without saving.
  void Abandon();

  // A new user has the short ones; most tests need more.
  bool startsWithFullMenus = true;
  // A new user gets them; in most tests they would be in the way.
  bool startsWithTips = false;
  // Those that came through foundation's services, as all reports of failures do. They are really shown.
  std::vector<AlertRequest> reportedAlerts;
  PrivateHome home;
  std::optional<platform::Host> host;
  std::optional<Program> program;
};
