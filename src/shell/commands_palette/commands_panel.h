#pragma once

class Features;

// The Commands palette, its function keys, and its pop-up menu on the work area and on palettes.
void InstallCommandsPalette(Features& features);
