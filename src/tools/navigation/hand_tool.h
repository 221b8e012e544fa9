#pragma once

class Features;

// Scrolls by dragging. Space gives it to every other tool.
void InstallHandTool(Features& features);
