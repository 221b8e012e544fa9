#pragma once

class Features;

// The tool that selects by colour, and Grow and Similar, which use its settings.
void InstallWand(Features& features);
