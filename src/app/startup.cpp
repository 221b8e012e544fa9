/*
 * Builds the program step by step and takes it down again. The constructor makes the frame, the
 * application on it and the modules, then loads the preferences, prepares scratch memory and
 * starts the modules. Start and TakeOver both turn a command line into a request that is posted to
 * the application, so that files of a first and of a later start take the same way. The session
 * handlers tell the platform of open work and close it on request.
 */
#include "app/startup.h"

#include "codes/product/about.h"
#include "color/install.h"
#include "commands/install.h"
#include "document/install.h"
#include "exchange/install.h"
#include "filters/install.h"
#include "formats/install.h"
#include "foundation/failure_report.h"
#include "foundation/preferences/preferences.h"
#include "foundation/settings/memory_budget.h"
#include "foundation/settings/settings.h"
#include "framework/application/framework_classes.h"
#include "framework/features/features.h"
#include "framework/windows/window_list.h"
#include "layers/install.h"
#include "paint/install.h"
#include "platform/event_loop.h"
#include "print/install.h"
#include "product/about/about_box.h"
#include "product/install.h"
#include "projects/install.h"
#include "shell/command_line.h"
#include "shell/install.h"
#include "shell/memory_dialog.h"
#include "text/install.h"
#include "tools/install.h"

namespace {

// In the order of the house. Modules start and sections are read in this order; of two that want a key or
// override a command, the later one has the last word.
void InstallFolders(Features& features) {
  RegisterFrameworkClasses();
  InstallShell(features);
  InstallDocument(features);
  InstallCommands(features);
  InstallColor(features);
  InstallLayers(features);
  InstallTools(features);
  InstallPaint(features);
  InstallFilters(features);
  InstallText(features);
  InstallPrint(features);
  InstallFormats(features);
  InstallExchange(features);
  InstallProduct(features);
  InstallProjects(features);
}

}  // namespace

Program::Program() {
  SetUpSettingsFile();
  frame_ = std::make_unique<TMainFrame>();
  application_ = std::make_unique<TEditorApplication>(*frame_);
  // A local, so it is gone when construction ends, before Start shows the frame.
  Splash splash;
  Features& features = GetFeatures();
  // Must come before the preferences are loaded and the features started, since both go through
  // the modules installed here.
  InstallFolders(features);

  // From here on there are alerts.
  if (!CheckMemoryAtStartup()) RaiseFailure(kErrSilent);
  splash.SetSplashStatus(kTextStageOfPreferences);
  features.LoadPreferences(GetPreferencesFilePath());
  splash.SetSplashStatus(kTextPreparingScratch);
  StartVirtualMemory();
  WarnIfNothingCanBeKept();
  splash.SetSplashStatus(kTextArrangingWindows);
  features.Start();
}

// The members outlive this body, so the frame and the application still exist while the modules
// end. Afterwards the application goes first, then the frame.
Program::~Program() {
  platform::Quit();  // after a failure, other threads would still wait for the loop
  application_->ShutDown();
  GetFeatures().End();
}

void Program::Start(const platform::CommandLine& commandLine) {
  frame_->Show();
  application_->StartIdleTimer();
  application_->PostStartRequest(ParseCommandLine(commandLine));
}

void Program::TakeOver(const platform::CommandLine& commandLine) {
  frame_->BringForward(commandLine.startNotice);
  application_->PostStartRequest(ParseCommandLine(commandLine));
}

void Program::SaveState() {
  frame_->SaveState();
  SavePreferencesFile();
}

// The handlers hold this Program's address and must not be called after its end.
platform::SessionHandlers Program::SessionHandlers() {
  const auto isModal = [] { return Application().Modal().InModalState(); };
  // Refuses at once during a modal dialog. Otherwise the answer depends on the windows left: if
  // one of two stays open, it is false.
  const auto closeAll = [=, this] {
    frame_->BringForward();
    if (isModal()) return false;
    application_->DispatchMenuCommand(kCmdCloseAll);
    return DocumentWindows().empty();
  };
  return {.hasOpenWork = [=] { return isModal() || !DocumentWindows().empty(); },
          .closeOpenWork = closeAll,
          .saveState = [this] { SaveState(); }};
}
