#pragma once

class Features;

// The items that delete, arrange and merge layers and give them masks, and Duplicate; picked layers.
void InstallLayerCommands(Features& features);
