#pragma once

class Features;

// Blend Floating Part: the opacity, mode and ranges with which the floating image is laid on.
void InstallFloatingOptions(Features& features);
