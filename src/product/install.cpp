#include "product/install.h"

void InstallProduct(Features&) {}
