#pragma once

class Features;

// It makes a layer transparent, paints the background colour where that can't be, or brings back the saved
// photo. A pen that is turned over gets it whatever the current tool is.
void InstallEraserTool(Features& features);
