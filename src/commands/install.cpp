#include "commands/install.h"

#include "commands/canvas/rotate_menu.h"
#include "commands/convert/mode_change.h"
#include "commands/fill/fill_menu.h"
#include "commands/layers/duplicate.h"
#include "commands/layers/layer_menu.h"
#include "commands/layers/matting.h"
#include "commands/preview/filter_dialog.h"
#include "commands/selection/selection_menu.h"

void InstallCommands(Features& features) {
  InstallFilterDialog(features);
  InstallModeConversion(features);
  InstallRotate(features);
  InstallSelectionCommands(features);
  InstallFillCommands(features);
  InstallLayerCommands(features);
  InstallDuplicate(features);
  InstallMatting(features);
}
