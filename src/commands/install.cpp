#include "commands/install.h"

#include "commands/canvas/rotate_menu.h"

void InstallCommands(Features& features) {
  InstallRotate(features);
}
