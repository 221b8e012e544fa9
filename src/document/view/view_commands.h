#pragma once

class Features;

// The commands that an image view performs itself: showing and hiding the selection's edges.
void InstallViewCommands(Features& features);
