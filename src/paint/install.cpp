#include "paint/install.h"

void InstallPaint(Features&) {}
