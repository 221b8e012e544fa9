#include "formats/install.h"

#include "formats/formats.h"
#include "formats/jpeg/jpeg_dialogs.h"

void InstallFormats(Features& features) {
  RegisterFileFormats();
  InstallJPEGOptions(features);
  InstallJPEGDialogs(features);
}
