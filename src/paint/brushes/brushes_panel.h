#pragma once

class Features;

// The palette with the current tool's brush and, if it paints one, its colour. It comes with every tool that
// has a brush, and goes when the user turns to another kind of work.
void InstallBrushesPanel(Features& features);
