#pragma once

class Features;

// The tool that is current while something has handles, and the commands that give it some.
void InstallTransformTool(Features& features);
