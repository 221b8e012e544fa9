#pragma once

class Features;

// Draws a straight line in the foreground colour, with arrowheads if the user wants them.
void InstallLineTool(Features& features);

// In pixels.
void SetLineWidth(int width);
