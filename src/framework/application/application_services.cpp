// What TApplicationBase does for the folders below the framework.

#include "foundation/resources/records.h"
#include "foundation/resources/resources.h"
#include "framework/application/application_base.h"
#include "framework/menus/menu_commands.h"
#include "framework/windows/alert.h"
#include "platform/cursor.h"
#include "platform/desktop.h"

namespace {

// Behind other programs this is the only poll of long work: it shows the progress, answers the desktop, and
// learns that the user is back.
bool IsInFront() {
  platform::PollInput();
  return platform::IsProgramActive();
}

// Under a dialog, Escape belongs to the dialog.
bool UserWantsToStop() {
  return !Application().Modal().FrontWindow() && platform::TakeKeyPress(platform::Key::kEscape);
}

std::string NameOfCommand(CommandNumber command) {
  const auto own = GetResourceHandle(kCommandNameResource, static_cast<ResourceNumber>(command));
  return own ? std::string(own->name) : StripMenuItemText(GetCommandItemText(command));
}

}  // namespace

void TApplicationBase::InstallServices() {
  Services& services = GetServices();
  services.showAlert = [](const AlertRequest& alert) {
    return ShowAlert(alert.number, alert.texts, alert.value);
  };
  services.commandText = NameOfCommand;
  services.isInFront = IsInFront;
  services.isCancelRequested = UserWantsToStop;
  services.showBusyCursor = platform::ShowBusyCursor;
}
