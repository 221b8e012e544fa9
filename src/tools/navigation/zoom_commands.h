#pragma once

class Features;

// Zoom In, Zoom Out, Actual Size and Zoom To, which also give the window the size that suits the photo, and
// Fit in Window. With Alt the first two go all the way.
void InstallZoom(Features& features);
