#pragma once

class Features;

// The palette "Selection", and the one with the bucket's colour. What a tool has brought up goes when the
// guided pages move on.
void InstallToolPalettes(Features& features);
