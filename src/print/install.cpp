#include "print/install.h"

#include "print/caption/caption_dialog.h"
#include "print/screens/screen_dialogs.h"

void InstallPrint(Features& features) {
  InstallCaptionDialog(features);
  InstallScreenDialogs(features);
}
