#pragma once

class Features;

// The tool, and the two items of the Size menu that trim.
void InstallCropTool(Features& features);
