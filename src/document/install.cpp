/*
 * Installs the document's features by calling the installer of each part once, and ends by giving
 * the saving hooks their dialog.
 */
#include "document/install.h"

#include "document/image/channel_info.h"
#include "document/image/document_preferences.h"
#include "document/image/paint_colors.h"
#include "document/info/info_panel.h"
#include "document/info/info_updates.h"
#include "document/info/status_box.h"
#include "document/new_image/new_image.h"
#include "document/print_records/halftone_screen.h"
#include "document/saving/file_dialogs.h"
#include "document/view/view_commands.h"
#include "framework/features/features.h"

void InstallDocument(Features& features) {
  InstallDocumentPreferences(features);
  InstallChannelDefaults(features);
  InstallPaintColors(features);
  InstallScreenPreferences(features);
  InstallViewCommands(features);
  InstallInfoPanel(features);
  InstallMouseTracking(features);
  InstallStatusBox(features);
  InstallNewImage(features);
  // Only stores the function; the dialog runs when something calls the hook.
  features.Shared<SaveHooks>().askSaveDocument = RunSaveDialog;
}
