/*
 * Registers the file formats, then installs the dialogs and option settings that go with them in
 * the given Features, through which they are looked up later.
 */
#include "formats/install.h"

#include "formats/artwork/rasterize_dialog.h"
#include "formats/eps/eps_dialog.h"
#include "formats/formats.h"
#include "formats/jpeg/jpeg_dialogs.h"
#include "formats/pict/pict_format.h"
#include "formats/tiff/tiff_format.h"

void InstallFormats(Features& features) {
  RegisterFileFormats();
  InstallRasterizeDialog(features);
  InstallEPSOptions(features);
  InstallEPSDialog(features);
  InstallJPEGOptions(features);
  InstallJPEGDialogs(features);
  InstallPICTOptions(features);
  InstallTIFFOptions(features);
}
