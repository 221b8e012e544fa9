#include "app/startup.h"

#include <vector>

#include "commands/canvas/rotate_menu.h"
#include "core/scope_guard.h"
#include "document/image/document_preferences.h"
#include "document/print_records/halftone_screen.h"
#include "document/saving/file_dialogs.h"
#include "formats/formats.h"
#include "foundation/failure_report.h"
#include "foundation/preferences/preferences.h"
#include "foundation/settings/memory_budget.h"
#include "foundation/settings/settings.h"
#include "framework/application/framework_classes.h"
#include "framework/windows/window_list.h"
#include "shell/command_line.h"
#include "shell/memory_dialog.h"
#include "shell/preferences_record.h"
#include "tools/navigation/zoom_commands.h"

namespace {

// The classes that view resources may name.
void RegisterEditorClasses() {
  RegisterFrameworkClasses();
  RegisterMemoryDialogClass();
  RegisterFormatClasses();
}

// Modules are initialised and sections read in this order, and ended in the opposite one. Among menu
// sections, a later one has the last word on a command.
std::vector<TPreferenceSection*> PreferenceSections() {
  std::vector<TPreferenceSection*> sections = {
      &GeneralPreferencesSection(), &DocumentPreferencesSection(),
      &RotateMenuSection(),         &RotateDialogSection(),
      &ZoomMenuSection(),           &ZoomFactorDialogSection(),
      &ScreenPreferencesSection(),
  };
  for (TPreferenceSection* section : FormatPreferenceSections()) sections.push_back(section);
  return sections;
}

}  // namespace

Program::Program() {
  SetUpSettingsFile();
  RegisterEditorClasses();
  RegisterFileFormats();
  AskSaveDocument() = RunSaveDialog;
  frame_ = std::make_unique<TMainFrame>();
  application_ = std::make_unique<TEditorApplication>(*frame_);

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

platform::SessionHandlers Program::SessionHandlers() {
  const auto isModal = [] { return Application().Modal().InModalState(); };
  const auto closeAll = [=, this] {
    frame_->BringForward();
    return !isModal() && application_->DispatchMenuCommand(kCmdCloseAll) && DocumentWindows().empty();
  };
  return {.hasOpenWork = [=] { return isModal() || !DocumentWindows().empty(); },
          .closeOpenWork = closeAll,
          .saveState = [this] { SaveState(); }};
}
