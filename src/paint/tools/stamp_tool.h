#pragma once

class Features;

// The copy stamp paints with the pixels at its marker, which the user drags to a good place first.
void InstallStampTool(Features& features);
