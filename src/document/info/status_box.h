#pragma once

class Features;

// The figure at the right of the status line: the size of the active photo, the memory that all photos hold,
// or the efficiency of the last work. A click on it tells more about the photo, and offers the three.
void InstallStatusBox(Features& features);

void RefreshStatusBox();
