/*
 * Gives each test its own Features, and a fixture with a shown frame and a running application on
 * top of them. A listener makes the Features before the test's fixture is constructed and drops
 * them after it is destroyed, so fixture members may use them throughout.
 */
#include "framework/testing/application_fixture.h"

#include <optional>

#include "codes/menus.h"
#include "framework/application/framework_classes.h"
#include "framework/features/features.h"
#include "framework/menus/menu_commands.h"

namespace {

class FeaturesOfTests : public testing::EmptyTestEventListener {
  void OnTestStart(const testing::TestInfo&) override { features_.emplace(); }
  void OnTestEnd(const testing::TestInfo&) override { features_.reset(); }

  std::optional<Features> features_;
};

// Here, so that every test program has it which also has an application.
[[maybe_unused]] const bool isListening = [] {
  // The listener list takes ownership of it.
  testing::UnitTest::GetInstance()->listeners().Append(new FeaturesOfTests);
  return true;
}();

}  // namespace

void Play(platform::Script& script) {
  script.Run([&] { Application().RunLoopUntil([&] { return script.IsFinished(); }); });
}

void Settle() {
  platform::Script script;
  Play(script);
}

void RecordAlerts(std::vector<AlertRequest>& alerts) {
  // The handler in place before is copied into the new one, so alerts are noted and then still
  // shown.
  GetServices().showAlert = [&alerts, show = GetServices().showAlert](const AlertRequest& alert) {
    alerts.push_back(alert);
    return show(alert);
  };
}

ApplicationFixture::ApplicationFixture() : application(frame, kMenuBarFull) {
  RegisterFrameworkClasses();
  RecordAlerts(reportedAlerts);
  frame.Show();
  application.StartIdleTimer();
}

void ApplicationFixture::Install(std::initializer_list<void (*)(Features&)> installers) {
  Features& features = GetFeatures();
  for (const auto install : installers) install(features);
  // Preferences are loaded once every installer has run, and before the features start.
  features.LoadPreferences({});
  features.Start();
  InvalidateMenuState();
}
