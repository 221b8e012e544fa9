#include "color/install.h"

#include "color/adjustments/adjustments.h"
#include "commands/preview/filter_dialog.h"

void InstallColor(Features& features) {
  for (const Filter* adjustment : AllAdjustments()) AddFilterCommand(features, *adjustment);
}
