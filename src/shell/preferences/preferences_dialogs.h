#pragma once

// The dialogs work on a copy of the preferences, which OK applies. Cancel fails silently.

#include <cstdint>

class Features;

// The wand keeps its tolerance in Features::Shared<WandTolerance>(), so that the general dialog can set it.
struct WandTolerance {
  int32_t levels = 32;  // 0 to 255
};

void InstallGeneralDialog(Features& features);
void InstallUnitsDialog(Features& features);
void InstallTransparencyOptions(Features& features);
