/*
 * Runs the program within the test process, with the test's settings applied between its making
 * and its start.
 */
#include "app/testing/program_fixture.h"

#include <utility>

#include "product/controller/product_app.h"
#include "product/tips/tip_manager.h"

void ProgramFixture::Start(std::vector<std::string> arguments) {
  host.emplace();
  program.emplace();
  if (startsWithFullMenus) ProductApp().SetFullMenus(true);
  if (!startsWithTips) TipManager().WantNoTips();
  RecordAlerts(reportedAlerts);
  program->Start({home.Path(), std::move(arguments)});
}

void ProgramFixture::End() {
  program->SaveState();
  Abandon();
}

void ProgramFixture::Abandon() {
  // The program stands on the host and must go first.
  program.reset();
  host.reset();
}
