#pragma once

#include "core/geometry.h"

class Features;
class TImageView;

// A palette with a small image on which every tool works, and which is kept from run to run.
void InstallScratchPad(Features& features);

// The pad's view, if that is what is seen there.
TImageView* ScratchViewAt(LongPoint screenPoint);
