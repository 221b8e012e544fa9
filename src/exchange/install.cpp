#include "exchange/install.h"

void InstallExchange(Features&) {}
