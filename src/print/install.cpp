#include "print/install.h"

void InstallPrint(Features&) {}
