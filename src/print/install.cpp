/*
 * Hands one Features object to the installers of captions, screens, page set-up, print commands
 * and preview, in that order.
 */
#include "print/install.h"

#include "print/caption/caption_dialog.h"
#include "print/dialogs/page_setup.h"
#include "print/dialogs/print_handler.h"
#include "print/preview/print_preview.h"
#include "print/screens/screen_dialogs.h"

void InstallPrint(Features& features) {
  InstallCaptionDialog(features);
  InstallScreenDialogs(features);
  InstallPageSetup(features);
  InstallPrintCommands(features);
  InstallPrintPreview(features);
}
