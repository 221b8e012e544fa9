#pragma once

class Features;

// A button for every tool that has an icon, also for those that are installed later.
void InstallToolsPalette(Features& features);
