/*
 * Has the parts of the shell add themselves to the features in turn: preferences, the memory
 * dialog, the commands palette and help.
 */
#include "shell/install.h"

#include "shell/commands_palette/commands_panel.h"
#include "shell/help/help_commands.h"
#include "shell/memory_dialog.h"
#include "shell/preferences/preferences_dialogs.h"
#include "shell/preferences_record.h"

void InstallShell(Features& features) {
  InstallGeneralPreferences(features);
  InstallGeneralDialog(features);
  InstallUnitsDialog(features);
  InstallTransparencyOptions(features);
  InstallMemoryDialog(features);
  InstallCommandsPalette(features);
  InstallHelp(features);
}
