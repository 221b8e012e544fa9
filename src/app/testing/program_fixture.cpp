#include "app/testing/program_fixture.h"

#include <utility>

void ProgramFixture::Start(std::vector<std::string> arguments) {
  host.emplace();
  program.emplace();
  RecordAlerts(reportedAlerts);
  program->Start({home.Path(), std::move(arguments)});
}

void ProgramFixture::End() {
  program->SaveState();
  Abandon();
}

void ProgramFixture::Abandon() {
  program.reset();
  host.reset();
}
