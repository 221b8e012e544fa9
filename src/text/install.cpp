#include "text/install.h"

void InstallText(Features&) {}
