#include "app/startup.h"

#include <vector>

#include "foundation/core/scope_guard.h"
#include "foundation/failure_report.h"
#include "foundation/preferences/preferences.h"
#include "foundation/settings/memory_budget.h"
#include "foundation/settings/settings.h"
#include "framework/application/framework_classes.h"
#include "pixels/store/virtual_memory.h"
#include "shell/command_line.h"
#include "shell/preferences_record.h"

namespace {

// The classes that view resources may name.
void RegisterEditorClasses() {
  RegisterFrameworkClasses();
}

// Modules are initialised and sections read in this order, and ended in the opposite one. Among menu
// sections, a later one has the last word on a command.
std::vector<TPreferenceSection*> PreferenceSections() {
  return {
      &GeneralPreferencesSection(),
  };
}

void StartVirtualMemory() {
  const PreferencesRecord& preferences = GetPreferences();
  InitVirtualMemory(ConfiguredVirtualMemory(preferences.scratchVolume1, preferences.scratchVolume2));
}

}  // namespace

Program::Program() {
  SetUpSettingsFile();
  RegisterEditorClasses();
  frame_ = std::make_unique<TMainFrame>();
  application_ = std::make_unique<TEditorApplication>(*frame_, std::make_unique<PhotoOpener>());

  // From here on there are alerts.
  if (!CheckMemoryAtStartup()) RaiseFailure(kErrSilent);
  ScopeExit afterFailure(TerminateAllModules);
  LoadPreferencesAtStartup(PreferenceSections());
  StartVirtualMemory();
  afterFailure.Dismiss();
}

Program::~Program() {
  application_->ShutDown();
  TerminateAllModules();
}

void Program::Start(const platform::CommandLine& commandLine) {
  frame_->Show();
  application_->StartIdleTimer();
  application_->PostStartRequest(ParseCommandLine(commandLine));
}

void Program::TakeOver(const platform::CommandLine& commandLine) {
  frame_->BringForward();
  application_->PostStartRequest(ParseCommandLine(commandLine));
}

void Program::SaveState() {
  frame_->SaveState();
  SavePreferencesFile();
}
