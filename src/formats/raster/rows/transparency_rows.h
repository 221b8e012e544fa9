#pragma once

#include "pixels/rows/plane.h"

// Colours that lie side by side, with their alpha behind them.
void WhitenHiddenPixels(Plane pixels, int colors, LongPoint size);

// Takes back that a colour was stored multiplied by its alpha.
void DivideByAlpha(Plane color, ConstPlane alpha, LongPoint size);
