#pragma once

#include "core/geometry.h"

// An outline glides from where a drop was refused back to where the drag began. Nothing waits for it.
// Both are on the screen.
void AnimateReturn(LongPoint from, LongPoint to);
