#pragma once

class Features;

// The turns and flips of the Orientation menu.
void InstallRotate(Features& features);
