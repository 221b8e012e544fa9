#include "framework/testing/application_fixture.h"

#include "framework/application/framework_classes.h"

void Play(platform::Script& script) {
  script.Run([&] { Application().RunLoopUntil([&] { return script.IsFinished(); }); });
}

void Settle() {
  platform::Script script;
  Play(script);
}

void RecordAlerts(std::vector<AlertRequest>& alerts) {
  GetServices().showAlert = [&alerts, show = GetServices().showAlert](const AlertRequest& alert) {
    alerts.push_back(alert);
    return show(alert);
  };
}

ApplicationFixture::ApplicationFixture() : application(frame, kMenuBarShort) {
  RegisterFrameworkClasses();
  RecordAlerts(reportedAlerts);
  frame.Show();
  application.StartIdleTimer();
}
