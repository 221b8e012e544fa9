#include "color/install.h"

#include "color/adjustments/adjustments.h"
#include "color/modes/color_table_dialog.h"
#include "color/pickers/color_dialog.h"
#include "commands/preview/filter_dialog.h"

void InstallColor(Features& features) {
  InstallColorPicker(features);
  InstallColorTable(features);
  for (const Filter* adjustment : AllAdjustments()) AddFilterCommand(features, *adjustment);
}
