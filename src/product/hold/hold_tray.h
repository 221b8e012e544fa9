#pragma once

#include "product/controller/product_hooks.h"

class Features;
class TImageDocument;

// See ProductHooks::keepChanges.
bool AskToKeepChanges(TImageDocument& photo, PhotoFate fate);

// The palette, which shows itself while the tray has photos, and its commands.
void InstallHoldTray(Features& features);
