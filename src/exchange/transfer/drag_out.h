#pragma once

class Features;

// What is moved in a photo can be dragged on, out of the frame and into another program.
void InstallDragOut(Features& features);
