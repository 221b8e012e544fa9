#pragma once

class Features;

// A palette with a small image on which every tool works, and which is kept from run to run.
void InstallScratchPad(Features& features);
