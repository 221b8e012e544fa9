#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <vector>

#include "foundation/services.h"
#include "framework/application/application_base.h"
#include "framework/application/frame_base.h"
#include "platform/host.h"
#include "platform/testing/script.h"

// Plays the script under the application's own loop, with its failure border and its queue.
void Play(platform::Script& script);
// Lets the loop do what is waiting: queued commands, painting, the menus.
void Settle();
// Until the application ends, notes the alerts that come through foundation's services.
void RecordAlerts(std::vector<AlertRequest>& alerts);

// Each test starts with Features of its own, also one without an application: documents need no more.

// A small application on the offscreen display: the frame, shown, with the program's menu bar, the
// framework's view classes and idle turns. Members of a derived fixture, such as windows, go before it does.
class ApplicationFixture : public testing::Test {
protected:
  ApplicationFixture();

  // Once in a test, as the start-up does it but with default preferences: Install({InstallZoom}).
  void Install(std::initializer_list<void (*)(Features&)> installers);

  // Those that came through foundation's services, as all reports of failures do. They are really shown.
  std::vector<AlertRequest> reportedAlerts;
  platform::Host host;
  TFrameBase frame;
  TApplicationBase application;
};
