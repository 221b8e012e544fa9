#pragma once

#include "commands/transform/transform_box.h"
#include "platform/input.h"

class TTransformMode;

// Posts the tracker of a drag that began on a handle of the mode's box, or inside it.
void StartQuadTracker(TTransformMode& mode, BoxHit hit, const platform::MouseEvent& press);

CursorNumber CursorForHit(TTransformMode& mode, BoxHit hit);
