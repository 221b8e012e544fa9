#pragma once

class Features;

// Those that change the pixels that are there: smudge, blur and sharpen; lighten, darken and the sponge.
void InstallRetouchingTools(Features& features);
