#pragma once

class Features;

// The user drags a line, and a gradient runs along it.
void InstallGradientTool(Features& features);
