#pragma once

class Features;

// A row for the composite, each colour, the target layer's mask and each alpha channel. The rows that are
// edited are highlighted, and those that are shown have an open eye.
void InstallChannelsPalette(Features& features);
