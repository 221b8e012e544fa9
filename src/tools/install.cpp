#include "tools/install.h"

#include "tools/navigation/zoom_commands.h"

void InstallTools(Features& features) {
  InstallZoom(features);
}
