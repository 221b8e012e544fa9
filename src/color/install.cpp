/*
 * Adds the colour features: the picker, the colour table and a command for each of AllAdjustments.
 * A new adjustment in that list needs no change here, unless a button is to stand for it too: the
 * aliases tie buttons to commands one by one.
 */
#include "color/install.h"

#include "codes/color/adjustments.h"
#include "codes/product/buttons.h"
#include "color/adjustments/adjustments.h"
#include "color/modes/color_table_dialog.h"
#include "color/pickers/color_dialog.h"
#include "commands/preview/filter_dialog.h"
#include "document/view/photo_commands.h"

void InstallColor(Features& features) {
  InstallColorPicker(features);
  InstallColorTable(features);
  for (const Filter* adjustment : AllAdjustments()) AddFilterCommand(features, *adjustment);
  PhotoCommands& commands = PhotoCommandsOf(features);
  commands.Alias(kButtonFixAutomatically, kCmdAutomaticCorrection);
  commands.Alias(kButtonBrightness, kCmdBrightnessContrast);
  commands.Alias(kButtonBalance, kCmdColorBalance);
  commands.Alias(kButtonBlackAndWhite, kCmdBlackAndWhite);
  commands.Alias(kButtonNegative, kCmdNegative);
}
