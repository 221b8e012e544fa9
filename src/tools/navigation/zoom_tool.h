#pragma once

class Features;

// A click doubles the magnification, one with Alt halves it, and a dragged rectangle fills the window.
void InstallZoomTool(Features& features);

enum class ZoomWay { kIn, kOut };

int MagnificationAfterClick(int magnification, ZoomWay way);
